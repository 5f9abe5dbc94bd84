import { isSafeKey } from '#shared'
import type { StorageContext } from './storagePort'
import { listStorageConfigs, type OpenStorage, openStorage } from './store'

export interface BucketObject extends OpenStorage {
	key: string
}

/**
 * The file of the user's own buckets that an address leads to, however old its signature is. Nothing for all other
 * addresses: nobody else's are to be read.
 */
export async function findBucketObject(address: string): Promise<BucketObject | undefined> {
	if (!/^https?:\/\//i.test(address) || !URL.canParse(address)) return undefined
	for (const { id, hasSecret, bucket } of await listStorageConfigs()) {
		if (!hasSecret || !bucket) continue
		const storage = await openStorage(id).catch(() => undefined)
		const key = storage && keyIn(address, storage.ctx)
		if (!key) continue
		const { adapter } = storage
		const signed = await Promise.all([adapter.signGetUrl(key), adapter.signGetUrl(key, { bypassCdn: true })])
		if (signed.some((own) => placeOf(own) === placeOf(address))) return { ...storage, key }
	}
	return undefined
}

/** The key that the address would have in this bucket, if it is one of it. */
function keyIn(address: string, { cdnBase, rootPrefix }: StorageContext): string | undefined {
	const { pathname } = new URL(address)
	const isOfCdn = cdnBase && address.startsWith(`${cdnBase}/`)
	const key = decode(isOfCdn ? pathname.slice(new URL(`${cdnBase}/`).pathname.length) : pathname.slice(1))
	return key !== undefined && isSafeKey(key) && key.startsWith(rootPrefix) ? key : undefined
}

/** Everything but the query, which holds the signature. Services write some signs differently. */
function placeOf(address: string): string {
	const { origin, pathname } = new URL(address)
	return `${origin} ${decode(pathname) ?? pathname}`
}

function decode(text: string): string | undefined {
	try {
		return decodeURIComponent(text)
	} catch {
		return undefined
	}
}
