import {
	type BucketFile,
	type BucketListing,
	type BucketSearchResult,
	confineToRoot,
	Failure,
	isValidFolderName,
	joinKey,
	mimeCategory,
	mimeForName,
	reason,
} from '#shared'
import { isWriteThroughKey } from './assetIndex'
import { statusOf } from './connection'
import { SIGNED_URL_TTL_SEC, type SignOptions, type StorageContext, type StoredObject } from './storagePort'
import { type OpenStorage, openStorage } from './store'

/**
 * A request about one bucket: the default one if `configId` is missing. Pages send and get keys without the root
 * folder.
 */
interface InBucket {
	configId?: string
}

const fullPrefix = ({ rootPrefix }: StorageContext, prefix: string): string =>
	prefix === '' ? rootPrefix : confineToRoot(rootPrefix, prefix)

const relativeKey = ({ rootPrefix }: StorageContext, key: string): string =>
	key.startsWith(rootPrefix) ? key.slice(rootPrefix.length) : key

/**
 * Whether the user sees the object as a file. Folders don't count: they are stored as empty files whose keys end in
 * "/".
 */
const isShown = ({ rootPrefix }: StorageContext, key: string): boolean =>
	!key.endsWith('/') && !isWriteThroughKey(rootPrefix, key)

const expiryIn = (seconds: number): number => Date.now() + seconds * 1000

const urlLife = ({ cdnBase }: StorageContext) => ({
	stableUrls: cdnBase !== undefined,
	urlExpiresAt: cdnBase === undefined ? expiryIn(SIGNED_URL_TTL_SEC) : null,
})

export interface ShownUrl {
	url: string
	/** `null` for the address of a CDN, which never expires. */
	expiresAt: number | null
}

/** The address at which pages show a file. */
export async function signShownUrl({ adapter, ctx }: OpenStorage, key: string): Promise<ShownUrl> {
	// Films are played from the bucket itself, because a CDN may not answer requests for a part of a file.
	const bypassCdn = mimeCategory(mimeForName(key)) === 'video'
	const url = await adapter.signGetUrl(key, { bypassCdn })
	return { url, expiresAt: ctx.cdnBase && !bypassCdn ? null : expiryIn(SIGNED_URL_TTL_SEC) }
}

const toBucketFiles = (storage: OpenStorage, files: StoredObject[]): Promise<BucketFile[]> =>
	Promise.all(
		files.map(async (file) => {
			const { adapter, ctx } = storage
			const mime = mimeForName(file.name)
			const category = mimeCategory(mime)
			const thumbnail = { image: adapter.signThumbUrl, video: adapter.signPosterUrl, audio: undefined, doc: undefined }
			const [{ url }, thumbUrl] = await Promise.all([
				signShownUrl(storage, file.key),
				thumbnail[category]?.(file.key).catch(() => null) ?? null,
			])
			return { ...file, key: relativeKey(ctx, file.key), mime, category, url, thumbUrl }
		}),
	)

export async function listBucket(
	request: InBucket & { prefix: string; cursor?: string | null; limit?: number },
): Promise<BucketListing> {
	const storage = await openStorage(request.configId)
	const { adapter, ctx } = storage
	const { prefix, cursor, limit } = request
	const page = await adapter.listObjects({ prefix: fullPrefix(ctx, prefix), cursor, limit })
	const folders = page.folders.filter((folder) => !isWriteThroughKey(ctx.rootPrefix, folder.prefix))
	return {
		configId: ctx.configId,
		prefix,
		folders: folders.map((folder) => ({ ...folder, prefix: relativeKey(ctx, folder.prefix) })),
		files: await toBucketFiles(
			storage,
			page.files.filter(({ key }) => isShown(ctx, key)),
		),
		nextCursor: page.nextCursor,
		...urlLife(ctx),
	}
}

const SEARCH_PAGE = 1000
const MOST_MATCHES = 200
const MOST_SCANNED = 20_000

/** Where a search goes on: in which page of the listing, and after which of its keys. */
type SearchCursor = [page: string | null, after?: string]

const readCursor = (cursor: string | null | undefined): SearchCursor => (cursor ? JSON.parse(cursor) : [null])

/**
 * Finds the files whose name contains the query, in all folders below the prefix. A query with a "/" is compared with
 * the whole path.
 */
export async function searchBucket(
	request: InBucket & { prefix: string; query: string; cursor?: string | null },
): Promise<BucketSearchResult> {
	const storage = await openStorage(request.configId)
	const { adapter, ctx } = storage
	const { prefix, query, cursor = null } = request
	const wanted = query.trim().toLowerCase()
	const isWanted = ({ key, name }: StoredObject) =>
		isShown(ctx, key) && (wanted.includes('/') ? relativeKey(ctx, key) : name).toLowerCase().includes(wanted)

	const answer = async (found: StoredObject[], scanned: number, next: SearchCursor | undefined) => ({
		configId: ctx.configId,
		prefix,
		query,
		files: await toBucketFiles(storage, found),
		scanned,
		nextCursor: next ? JSON.stringify(next) : null,
		truncated: next !== undefined,
		...urlLife(ctx),
	})
	if (wanted === '') return { ...(await answer([], 0, undefined)), nextCursor: cursor }

	const found: StoredObject[] = []
	let scanned = 0
	let [pageCursor, after] = readCursor(cursor)
	for (;;) {
		const options = { prefix: fullPrefix(ctx, prefix), cursor: pageCursor, limit: SEARCH_PAGE, recursive: true }
		const { files, nextCursor } = await adapter.listObjects(options)
		const unseen = after === undefined ? files : files.filter(({ key }) => isAfter(key, after!))
		const matches = unseen.filter(isWanted)
		const room = MOST_MATCHES - found.length
		found.push(...matches.slice(0, room))
		if (matches.length > room) {
			const last = matches[room - 1]!
			return await answer(found, scanned + unseen.indexOf(last) + 1, [pageCursor, last.key])
		}
		scanned += unseen.length
		if (nextCursor === null) return await answer(found, scanned, undefined)
		if (found.length === MOST_MATCHES || scanned >= MOST_SCANNED) return await answer(found, scanned, [nextCursor])
		pageCursor = nextCursor
		after = undefined
	}
}

/** Whether a key comes after another one in a listing. The other one may have been deleted since. */
const isAfter = (key: string, other: string): boolean => Buffer.compare(Buffer.from(key), Buffer.from(other)) > 0

export async function signObjectUrl({ configId, key, ...options }: InBucket & SignOptions & { key: string }) {
	const { adapter, ctx } = await openStorage(configId)
	const url = await adapter.signGetUrl(confineToRoot(ctx.rootPrefix, key), options)
	const isStable = ctx.cdnBase && !options.attachmentName && !options.bypassCdn
	return { url, expiresAt: isStable ? null : expiryIn(options.expiresIn ?? SIGNED_URL_TTL_SEC) }
}

/** Keys that can't be signed are left out. */
export async function signObjectUrls(request: InBucket & { keys: string[]; expiresIn?: number }) {
	const { adapter, ctx } = await openStorage(request.configId)
	const { expiresIn = SIGNED_URL_TTL_SEC } = request
	const urls: Record<string, string> = {}
	await Promise.allSettled(
		request.keys.map(async (key) => {
			urls[key] = await adapter.signGetUrl(confineToRoot(ctx.rootPrefix, key), { expiresIn })
		}),
	)
	return { urls, expiresAt: ctx.cdnBase ? null : expiryIn(expiresIn) }
}

export async function headBucketObject({ configId, key }: InBucket & { key: string }) {
	const { adapter, ctx } = await openStorage(configId)
	const wholeKey = confineToRoot(ctx.rootPrefix, key)
	return await adapter.headObject(wholeKey).catch(async (error) => {
		if (statusOf(error) !== 403) throw error
		// Some access keys may list files, but not ask about a single one. So the file is looked up in a list, where it
		// comes first.
		const [file] = (await adapter.listObjects({ prefix: wholeKey, limit: 1 })).files
		if (file?.key !== wholeKey) throw error
		const { size, etag, lastModified, name } = file
		return { contentLength: size, contentType: mimeForName(name), etag, lastModified }
	})
}

export async function createBucketFolder(request: InBucket & { prefix: string; name: string }) {
	const name = request.name.trim()
	if (!isValidFolderName(name)) throw new Failure(reason('badFolderName'))
	const { adapter, ctx } = await openStorage(request.configId)
	const prefix = `${joinKey(request.prefix, name)}/`
	await adapter.createFolder(confineToRoot(ctx.rootPrefix, prefix))
	return { prefix }
}

/** Deletes objects. With `recursive`, folders are deleted with everything in them. */
export async function removeBucketObjects(request: InBucket & { keys: string[]; recursive: boolean }) {
	const { adapter, ctx } = await openStorage(request.configId)
	const keys = new Set(request.keys.map((key) => confineToRoot(ctx.rootPrefix, key)))
	const folders = request.recursive ? [...keys].filter((key) => key.endsWith('/')) : []
	for (const prefix of folders) {
		let cursor: string | null = null
		do {
			const page = await adapter.listObjects({ prefix, cursor, limit: SEARCH_PAGE, recursive: true })
			for (const { key } of page.files) keys.add(key)
			cursor = page.nextCursor
		} while (cursor)
	}
	const { deleted, failed } = await adapter.deleteObjects([...keys])
	return {
		deleted: deleted.map((key) => relativeKey(ctx, key)),
		failed: failed.map(({ key, message }) => ({ key: relativeKey(ctx, key), message })),
	}
}
