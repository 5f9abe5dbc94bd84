import { isSafeKey } from '#shared'
import { formerPlacesOf } from './formerPlaces'
import { defaultStorageConfigId, listStorageConfigs, type OpenStorage, openStorage } from './store'

export interface BucketObject extends OpenStorage {
	key: string
	/** The address works with the bucket's current settings, until its signature expires. */
	works: boolean
}

/** The address of a file. `key` and `configId` say where the file was uploaded, if that is known. */
export interface FileAddress {
	url: string
	/** The key without the root folder. */
	key?: string
	configId?: string
}

interface Bucket extends OpenStorage {
	/** The root folders that the bucket has had. The current one comes first. */
	roots: string[]
	formerCdnBases: string[]
}

/** The user's buckets, except those that can't be opened, for example because their settings are incomplete. */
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
 * Finds the file in the user's buckets that an address leads to, even if its signature has expired. If the bucket's
 * settings have changed since, `formerKeys` says where the file may be. Returns `undefined` for addresses outside the
 * user's buckets.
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

/** The object at this address, if the address fits the current settings of the bucket or its CDN. */
async function objectAt(bucket: Bucket, address: string): Promise<BucketObject | undefined> {
	const { adapter, ctx } = bucket
	const cdnKey = ctx.cdnBase && keyBelow(ctx.cdnBase, address)
	const key = cdnKey || pathOf(address)
	if (!isReachable(bucket, key)) return undefined
	if (cdnKey) return { adapter, ctx, key, works: true }
	const own = await adapter.signGetUrl(key, { bypassCdn: true })
	// A signature is only valid as long as its access key is, even if its own time hasn't run out.
	return placeOf(own) === placeOf(address) ? { adapter, ctx, key, works: address.includes(ctx.accessKeyId) } : undefined
}

/**
 * Finds the part of a key that begins with `uploads/` and a folder with a random name. `uploadToBucket` in the pages
 * makes such a folder for each file.
 */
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

/**
 * Whether an address may lead to this key. Plugins and agents send addresses too, so they only reach files in the
 * bucket's root folders, and uploads, whose folder names can't be guessed.
 */
const isReachable = ({ roots }: Bucket, key: string): boolean =>
	isSafeKey(key) && (roots.some((root) => key.startsWith(root)) || UPLOAD.test(key))

function keyBelow(cdnBase: string, address: string): string | undefined {
	const base = `${cdnBase}/`
	if (!URL.canParse(base)) return undefined
	const [start, place] = [placeOf(base), placeOf(address)]
	return place.startsWith(start) ? place.slice(start.length) : undefined
}

const pathOf = (address: string): string => decode(new URL(address).pathname.slice(1))

/**
 * The address without the query, which holds the signature. Decoded, because services encode some characters
 * differently.
 */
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
