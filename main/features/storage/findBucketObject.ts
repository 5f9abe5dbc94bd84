import { isSafeKey } from '#shared'
import { formerPlacesOf } from './formerPlaces'
import { defaultStorageConfigId, listStorageConfigs, type OpenStorage, openStorage } from './store'

export interface BucketObject extends OpenStorage {
	key: string
	/** Until its signature ends, the address works with the bucket as it is set up now. */
	works: boolean
}

/** The address of a file, and what is known of where that came from. */
export interface FileAddress {
	url: string
	/** Without the root folder. */
	key?: string
	configId?: string
}

interface Bucket extends OpenStorage {
	/** The root folders that the bucket had, today's first. */
	roots: string[]
	formerCdnBases: string[]
}

/** All that can be opened. */
export async function openBuckets(): Promise<Bucket[]> {
	const configs = (await listStorageConfigs()).filter(({ hasSecret, bucket }) => hasSecret && bucket)
	const buckets = await Promise.all(
		configs.map(async ({ id }) => {
			const storage = await openStorage(id).catch(() => undefined)
			if (!storage) return []
			const places = await formerPlacesOf(storage.ctx)
			const roots = [storage.ctx.rootPrefix, ...places.flatMap(({ rootPrefix }) => rootPrefix || [])]
			return { ...storage, roots, formerCdnBases: places.flatMap(({ cdnBase }) => cdnBase || []) }
		}),
	)
	return buckets.flat()
}

/**
 * The file of the user's own buckets that an address leads to, however old its signature is, and however the bucket was
 * set up then. Nothing for all other addresses: nobody else's are to be read.
 */
export async function findBucketObject(url: string): Promise<BucketObject | undefined> {
	const isOnWeb = /^https?:\/\//i.test(url) && URL.canParse(url)
	return isOnWeb ? await findIn(await openBuckets(), { url }) : undefined
}

export async function findIn(buckets: Bucket[], file: FileAddress): Promise<BucketObject | undefined> {
	for (const bucket of buckets) {
		const object = await objectAt(bucket, file.url)
		if (object) return object
	}
	const configId = file.configId ?? (file.key && (await defaultStorageConfigId()))
	for (const bucket of buckets) {
		const { adapter, ctx } = bucket
		const ownKey = ctx.configId === configId ? file.key : undefined
		for (const key of formerKeys(bucket, file.url, ownKey)) {
			const isThere = await adapter.headObject(key).then(
				() => true,
				() => false,
			)
			if (isThere) return { adapter, ctx, key, works: false }
		}
	}
	return undefined
}

/** What lies at this address of the bucket, or of its CDN, as they are set up now. */
async function objectAt(bucket: Bucket, address: string): Promise<BucketObject | undefined> {
	const { adapter, ctx } = bucket
	const cdnKey = ctx.cdnBase && keyBelow(ctx.cdnBase, address)
	const key = cdnKey || pathOf(address)
	if (!isReachable(bucket, key)) return undefined
	if (cdnKey) return { adapter, ctx, key, works: true }
	const own = await adapter.signGetUrl(key, { bypassCdn: true })
	// A signature ends with its access key, whatever time it was given.
	return placeOf(own) === placeOf(address) ? { adapter, ctx, key, works: address.includes(ctx.accessKeyId) } : undefined
}

/** In a folder that the app makes for each upload. */
const UPLOAD = /(^|\/)(uploads\/[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}\/.+)$/

/** The keys that the address may have meant before the bucket's address, its CDN or its root folder were changed. */
function formerKeys(bucket: Bucket, address: string, ownKey: string | undefined): string[] {
	const path = pathOf(address)
	const upload = UPLOAD.exec(path)?.[2]
	const keys = [
		...bucket.formerCdnBases.flatMap((base) => keyBelow(base, address) ?? []),
		...(upload ? [path, upload, ...bucket.roots.map((root) => root + upload)] : []),
		...(ownKey ? bucket.roots.map((root) => root + ownKey).filter((key) => key === path) : []),
	]
	return [...new Set(keys)].filter((key) => isReachable(bucket, key))
}

/** The root folder is also what plugins and agents are kept in. Beyond it they reach only what nobody can guess. */
const isReachable = ({ roots }: Bucket, key: string): boolean =>
	isSafeKey(key) && (roots.some((root) => key.startsWith(root)) || UPLOAD.test(key))

function keyBelow(cdnBase: string, address: string): string | undefined {
	const base = `${cdnBase}/`
	if (!URL.canParse(base)) return undefined
	const [start, place] = [placeOf(base), placeOf(address)]
	return place.startsWith(start) ? place.slice(start.length) : undefined
}

const pathOf = (address: string): string => decode(new URL(address).pathname.slice(1))

/** Everything but the query, which holds the signature. Services write some signs differently. */
function placeOf(address: string): string {
	const { origin, pathname } = new URL(address)
	return origin + decode(pathname)
}

function decode(text: string): string {
	try {
		return decodeURIComponent(text)
	} catch {
		return text
	}
}
