import {
	type CanvasNode,
	PUBLISH_PLATFORMS,
	type PublishKind,
	type PublishMedia,
	type PublishOutcomes,
	type PublishPlatform,
} from '#shared'
import { textOf, textsOf } from '../nodeFields'
import type { AssetKind, UpstreamAsset } from '../references/upstreamAssets'

/** What a publishing node's last run has come to, or is coming to. */
export interface PublishRun {
	jobId?: string
	startedAt?: number
	/** None while the run goes on. */
	finishedAt?: number
	/** Those of earlier runs too, as long as they posted the same. */
	results?: PublishOutcomes
	error?: string
	/** The film or the pictures, as `markOfMedia` knows them again. */
	media?: string[]
	/** What the node has posted before, the latest first. */
	earlier?: Pick<PublishRun, 'media' | 'results'>[]
}

export interface PublishSettings {
	title: string
	content: string
	/** Topics at the platforms. */
	tags: string[]
	/** Accounts with one of these get the post, unless some were picked by hand. */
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

/** The node's data as it can be relied on: boards from elsewhere hold anything. */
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

/** What is wired into the node. */
export interface UpstreamMedia {
	video?: PublishMedia
	images: PublishMedia[]
}

export function upstreamMedia(assets: readonly UpstreamAsset[]): UpstreamMedia {
	const urlsOf = (kind: AssetKind) => assets.filter((asset) => asset.kind === kind).map(({ assetUrl }) => assetUrl)
	const [film] = urlsOf('video')
	return {
		...(film && { video: { name: fileNameOf(film), url: film } }),
		images: urlsOf('image').map((url, index) => ({ name: `image${index + 1}`, url })),
	}
}

const fileNameOf = (url: string): string => withoutQuery(url).split('/').at(-1) || 'video'

/** What a post is made of: one film, with the first picture as its cover, or else all pictures. */
export interface PostMedia {
	kind: PublishKind
	video?: PublishMedia
	images: PublishMedia[]
}

export function postMedia(upstream: UpstreamMedia, { extraImages, extraVideos }: PublishSettings): PostMedia {
	const video = upstream.video ?? extraVideos[0]
	return { kind: video ? 'video' : 'dynamic', video, images: [...upstream.images, ...extraImages] }
}

/** The addresses of files in buckets get a new signature now and then, and are still the same files. */
export const markOfMedia = ({ video, images }: PostMedia): string[] =>
	(video ? [video] : images).map(({ url }) => withoutQuery(url))

const withoutQuery = (url: string): string => url.replace(/[?#].*$/s, '')

const isSameMedia = (mark: readonly string[], other: readonly string[] = []): boolean =>
	mark.length === other.length && mark.every((url) => other.includes(url))

const MOST_REMEMBERED = 100

/** Who has these media from this node, or may have them; and all that it has posted, the latest first. */
export function recallPosts(mark: readonly string[], { media, results, earlier = [] }: PublishRun = {}) {
	const posts = [{ media, results }, ...earlier]
		.map((post) => ({ media: post.media, results: onlySettled(post.results) }))
		.filter((post) => Object.keys(post.results).length > 0)
	const same = posts.filter((post) => isSameMedia(mark, post.media))
	// A new try that failed doesn't take back what an earlier one has posted.
	const known: PublishOutcomes = Object.assign({}, ...same.map((post) => post.results).reverse())
	const others = posts.filter((post) => !same.includes(post))
	const all = same.length > 0 ? [{ media: [...mark], results: known }, ...others] : others
	return { results: known, earlier: all.slice(0, MOST_REMEMBERED) }
}

/** Where the post is, or may be. */
const onlySettled = (results: PublishOutcomes = {}): PublishOutcomes =>
	Object.fromEntries(Object.entries(results).filter(([, { status }]) => status === 'ok' || status === 'unknown'))

export const shortId = (id: string): string => `${id.slice(0, 8)}…`
