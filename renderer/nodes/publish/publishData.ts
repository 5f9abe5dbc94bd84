import {
	type CanvasNode,
	libraryEntries,
	type NodeData,
	nodeDisplayName,
	PUBLISH_PLATFORMS,
	type PublishKind,
	type PublishMedia,
	type PublishOutcome,
	type PublishPlatform,
} from '#shared'
import { textOf, textsOf } from '../nodeFields'
import { type AssetKind, assetsOf, type Lent, type UpstreamAsset, upstreamAssetOf } from '../references/upstreamAssets'

/**
 * How a post went for each account, by the account's id. `person` identifies the account's owner, as `publishPersonOf`
 * returns it, because an account that is removed and added again gets another id.
 */
export type KnownOutcomes = Record<string, PublishOutcome & { person?: string }>

/** The last run of a publishing node, which may still go on. */
export interface PublishRun {
	jobId?: string
	startedAt?: number
	/** `undefined` while the run goes on. */
	finishedAt?: number
	/** The outcomes for each account, also those of earlier runs with the same film or pictures. */
	results?: KnownOutcomes
	/** While the run goes on: the person behind each account that it posts to, empty while that is not known. */
	targets?: Record<string, string>
	error?: string
	/** The film or the pictures of the post, as `postedUrls` returns them. */
	media?: string[]
	/** The film's cover, as `coverUrl` returns it. */
	cover?: string
	/** What the node has posted before, the latest first. */
	earlier?: Pick<PublishRun, 'media' | 'results'>[]
}

export interface PublishSettings {
	title: string
	content: string
	/** The topics of the post at the platforms, not the tags of accounts. */
	tags: string[]
	/** The shown accounts with one of these get the post, unless some were picked by hand. */
	targetTags: string[]
	platforms: PublishPlatform[]
	publishAccounts: string[]
	scheduledAt: number
	extraImages: PublishMedia[]
	extraVideos: PublishMedia[]
	autoCover: boolean | undefined
	isAccountsOpen: boolean
	lastRun: PublishRun | undefined
}

/** The node's settings. Fields of the wrong type are left out, because imported boards may hold anything. */
export function publishSettings({ data = {} }: Pick<CanvasNode, 'data'>): PublishSettings {
	const { platforms, scheduledAt, autoCover, lastRun } = data
	const chosen = textsOf(platforms)
	return {
		title: textOf(data.title) ?? '',
		content: textOf(data.content) ?? '',
		tags: textsOf(data.tags),
		targetTags: textsOf(data.targetTags),
		platforms: PUBLISH_PLATFORMS.filter((platform) => chosen.includes(platform)),
		publishAccounts: textsOf(data.publishAccounts),
		scheduledAt: Number(scheduledAt) || 0,
		extraImages: mediaOf(data.extraImages),
		extraVideos: mediaOf(data.extraVideos),
		autoCover: typeof autoCover === 'boolean' ? autoCover : undefined,
		isAccountsOpen: data.accountsOpen !== false,
		lastRun: typeof lastRun === 'object' && lastRun ? (lastRun as PublishRun) : undefined,
	}
}

const mediaOf = (value: unknown): PublishMedia[] =>
	(Array.isArray(value) ? value : []).filter(
		(item): item is PublishMedia => typeof item?.url === 'string' && typeof item.name === 'string',
	)

export const isPublishing = (run: PublishRun | undefined): boolean => Boolean(run?.jobId && !run.finishedAt)

export const isAllPublished = ({ finishedAt, error, results = {} }: PublishRun = {}): boolean =>
	finishedAt !== undefined && !error && Object.values(results).every(({ ok }) => ok)

export interface Film extends PublishMedia {
	/** The name of its node, or of the file that the user has added. */
	title: string
}

/** What is wired into the node. */
export interface UpstreamMedia {
	films: Film[]
	images: PublishMedia[]
}

export function upstreamMedia(assets: readonly UpstreamAsset[]): UpstreamMedia {
	const ofKind = (wanted: AssetKind) => assets.filter(({ kind }) => kind === wanted)
	return {
		films: ofKind('video').map(({ assetUrl: url, name }) => ({ name: fileNameOf(url), url, title: name })),
		images: ofKind('image').map(({ assetUrl: url }, index) => ({ name: `image${index + 1}`, url })),
	}
}

/**
 * The files that nodes give to a post. Each node gives one file, and a library gives its first one. If that is a film,
 * the library gives all its films, because only the user knows which of them is meant.
 */
export const assetsOfPost = (sources: readonly CanvasNode[]): UpstreamAsset[] =>
	assetsOf(sources, (source) => {
		const lent = upstreamAssetOf(source)
		if (lent?.kind !== 'video') return lent
		const library = source.type === 'asset_library' ? libraryEntries(source.data) : []
		const others = library.filter(({ kind, url }) => kind === 'video' && url !== lent.assetUrl)
		const name = nodeDisplayName(source)
		return [{ ...lent, name }, ...others.map(({ url }): Lent => ({ assetUrl: url, kind: 'video', name }))]
	})

const fileNameOf = (url: string): string => withoutQuery(url).split('/').at(-1) || 'video'

/** What a post is made of: one film, with the first picture as its cover, or else all pictures. */
export interface PostMedia {
	kind: PublishKind
	/** Each film only once. Nothing can be posted while there are several. */
	films: Film[]
	images: PublishMedia[]
}

export function postMedia(upstream: UpstreamMedia, { extraImages, extraVideos }: PublishSettings): PostMedia {
	const all = [...upstream.films, ...extraVideos.map((film) => ({ ...film, title: film.name }))]
	const films = all.filter((film, index) => all.findIndex((other) => isSameFile(film, other)) === index)
	return { kind: films.length > 0 ? 'video' : 'dynamic', films, images: [...upstream.images, ...extraImages] }
}

/** The addresses of files in buckets get a new signature now and then, and are still the same files. */
const isSameFile = (one: PublishMedia, other: PublishMedia): boolean =>
	withoutQuery(one.url) === withoutQuery(other.url)

export const postedUrls = ({ films, images }: Record<'films' | 'images', PublishMedia[]>): string[] =>
	(films.length > 0 ? films : images).map(({ url }) => withoutQuery(url))

export const coverUrl = ({ films, images: [cover] }: PostMedia): string | undefined =>
	films.length > 0 && cover ? withoutQuery(cover.url) : undefined

const withoutQuery = (url: string): string => url.replace(/[?#].*$/s, '')

const isSameMedia = (mark: readonly string[], other: readonly string[] = []): boolean =>
	mark.length === other.length && mark.every((url) => other.includes(url))

/** Whether a post with these media shows the same as the run's. */
export const isSamePost = ({ media = [], cover }: Pick<PublishRun, 'media' | 'cover'>, post: PostMedia): boolean =>
	isSameMedia(media, postedUrls(post)) && cover === coverUrl(post)

const MOST_REMEMBERED = 100

/**
 * Returns which accounts have these files from this node or may have them (`results`), and the last `MOST_REMEMBERED`
 * posts of the node, the latest first (`earlier`).
 */
export function recallPosts(mark: readonly string[], { media, results, earlier = [] }: PublishRun = {}) {
	const posts = [{ media, results }, ...earlier]
		.map((post) => ({ media: post.media, results: onlySettled(post.results) }))
		.filter((post) => Object.keys(post.results).length > 0)
	const same = posts.filter((post) => isSameMedia(mark, post.media))
	// A new try that failed doesn't take back what an earlier one has posted.
	const known: KnownOutcomes = Object.assign({}, ...same.map((post) => post.results).reverse())
	const others = posts.filter((post) => !same.includes(post))
	const all = same.length > 0 ? [{ media: [...mark], results: known }, ...others] : others
	return { results: known, earlier: all.slice(0, MOST_REMEMBERED) }
}

/** Keeps the accounts that have the post or may have it. */
const onlySettled = (results: KnownOutcomes = {}): KnownOutcomes =>
	Object.fromEntries(Object.entries(results).filter(([, { status }]) => status === 'ok' || status === 'unknown'))

/**
 * What a copy of a publishing node knows of earlier posts, so that it asks before it posts the same again. If a run is
 * still going on, the copy doesn't get its outcome. Each account of that run then counts as one that may have the post.
 */
export function runsForCopy(data: NodeData): NodeData {
	const { lastRun } = publishSettings({ data })
	const { media = [], results, targets = {} } = lastRun ?? {}
	const perhaps = Object.entries(targets).map(([id, person]) => [id, { ok: false, status: 'unknown', person }])
	const { earlier } = recallPosts(media, { ...lastRun, results: { ...results, ...Object.fromEntries(perhaps) } })
	return earlier.length > 0 ? { lastRun: { earlier } } : {}
}

export const shortId = (id: string): string => `${id.slice(0, 8)}…`
