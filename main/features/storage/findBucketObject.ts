import { isSafeKey } from '#shared'
import { isBusy, statusOf } from './connection'
import { type FormerPlace, formerPlaces } from './formerPlaces'
import { identityOf, isSameBucket } from './storagePort'
import { defaultStorageConfigId, listStorageConfigs, type OpenStorage, openStorage } from './store'

export interface BucketObject extends OpenStorage {
	key: string
	/** The address works with the bucket's current settings, until its signature expires. */
	works: boolean
	/** The bucket doesn't answer now, so the app can't find out whether it has the file. Reading the file says why. */
	isSilent?: boolean
}

/** The address of a file. `key` and `configId` say where the file was uploaded, if that is known. */
export interface FileAddress {
	url: string
	/** The key without the root folder. */
	key?: string
	configId?: string
}

interface Bucket extends OpenStorage {
	/** What the addresses of all its files begin with, unless they lead to its CDN. */
	origin: string
	/** The root folders that the bucket has had. The current one comes first. */
	roots: string[]
	formerCdnBases: string[]
}

interface OwnBucket extends Bucket {
	/** Other buckets that the configuration had before. */
	formerBuckets: Bucket[]
}

/** The user's buckets, except those that can't be opened, for example because their settings are incomplete. */
export async function openBuckets(): Promise<OwnBucket[]> {
	const configs = (await listStorageConfigs()).filter(({ hasSecret, bucket }) => hasSecret && bucket)
	const places = await formerPlaces()
	const buckets = configs.map(async (config) => {
		const ofConfig = places.filter(({ configId }) => configId === config.id)
		const former = new Map(ofConfig.map((place) => [identityOf(place), place]))
		former.delete(identityOf(config))
		const [own, ...formerBuckets] = await Promise.all([
			openBucket(config.id, places),
			// These are opened without their CDNs, which may lead to other buckets by now.
			...[...former.values()].map((place) => openBucket(config.id, places, { ...place, cdnBase: undefined })),
		])
		return own ? { ...own, formerBuckets: formerBuckets.filter((bucket) => bucket !== undefined) } : []
	})
	return (await Promise.all(buckets)).flat()
}

async function openBucket(id: string, places: FormerPlace[], former?: FormerPlace): Promise<Bucket | undefined> {
	const storage = await openStorage(id, former).catch(() => undefined)
	// With a mistyped endpoint or region, this may be no valid address.
	const own = storage && URL.parse(await storage.adapter.signGetUrl('any', { bypassCdn: true }))
	if (!own) return undefined
	const ofBucket = places.filter((place) => isSameBucket(place, storage.ctx))
	const roots = [storage.ctx.rootPrefix, ...ofBucket.flatMap((place) => place.rootPrefix || [])]
	return { ...storage, origin: own.origin, roots, formerCdnBases: ofBucket.flatMap(({ cdnBase }) => cdnBase || []) }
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

export async function findIn(buckets: OwnBucket[], file: FileAddress): Promise<BucketObject | undefined> {
	for (const bucket of buckets) {
		const key = keyAt(bucket, file.url)
		if (key !== undefined && isReachable(bucket, key)) return objectAt(bucket, key, file.url)
	}
	const former = await findInFormerBuckets(buckets, file.url)
	if (!former.mayHaveMoved) return former.object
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
	return former.object
}

interface FormerObject {
	object?: BucketObject
	/** Whether the file may be in a current bucket by now. If not, a file of the same name there is another one. */
	mayHaveMoved: boolean
}

/** Finds the file if the address leads to a bucket that a configuration had before. */
async function findInFormerBuckets(buckets: OwnBucket[], address: string): Promise<FormerObject> {
	let mayHaveMoved = true
	let silent: BucketObject | undefined
	for (const { ctx, formerBuckets } of buckets) {
		for (const bucket of formerBuckets) {
			const ownKey = keyAt(bucket, address)
			const key = ownKey ?? cdnKeys(bucket, address)[0]
			if (key === undefined) continue
			const status = isReachable(bucket, key) ? await bucket.adapter.headObject(key).then(() => 200, statusOf) : 403
			if (status === 200) return { object: objectAt(bucket, key, address), mayHaveMoved: false }
			// The address of a CDN may work although the bucket doesn't answer.
			if (ownKey && (!status || isBusy(status))) silent = { ...objectAt(bucket, key, address), isSilent: true }
			// With status 404 the bucket says that it doesn't have the file. Its answer isn't needed for an upload, whose key
			// no other file has, nor for a bucket with a new endpoint, which may refuse all requests to the old one.
			mayHaveMoved &&= status === 404 || UPLOAD.test(key) || isSameBucket(bucket.ctx, ctx)
		}
	}
	return { object: silent, mayHaveMoved }
}

/** The key of the file at this address without the root folder. `undefined` if the file isn't in the root folder. */
export function keyInRoot(bucket: Bucket, address: string): string | undefined {
	const { rootPrefix } = bucket.ctx
	const key = keyAt(bucket, address)
	return key?.startsWith(rootPrefix) ? key.slice(rootPrefix.length) : undefined
}

/** Whether the address leads to this bucket, or to one that the configuration had before. */
export const leadsTo = (bucket: OwnBucket, address: string): boolean =>
	[bucket, ...bucket.formerBuckets].some((one) => keyAt(one, address) !== undefined)

/** The key that the address leads to, if the address fits the settings of the bucket or its CDN. */
function keyAt({ ctx, origin }: Bucket, address: string): string | undefined {
	const cdnKey = ctx.cdnBase && keyBelow(ctx.cdnBase, address)
	if (cdnKey) return cdnKey
	const key = keyBelow(origin, address)
	return key && isSafeKey(key) ? key : undefined
}

function objectAt({ adapter, ctx }: Bucket, key: string, address: string): BucketObject {
	// A signature is only valid as long as its access key is, even if its own time hasn't run out.
	const works = address.includes(ctx.accessKeyId) || Boolean(ctx.cdnBase && keyBelow(ctx.cdnBase, address))
	return { adapter, ctx, key, works }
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
		...cdnKeys(bucket, address),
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

const cdnKeys = ({ formerCdnBases }: Bucket, address: string): string[] =>
	formerCdnBases.flatMap((base) => keyBelow(base, address) ?? [])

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
