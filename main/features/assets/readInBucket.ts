import { findBucketObject } from '../storage/findBucketObject'
import { type AssetBytes, resolveAssetBytes } from './assetBytes'

/** A page holds them in its memory. */
const MOST_BYTES = 100 * 1024 * 1024

/** A file in one of the user's buckets, whose services let pages show it, but not read it. Null for what isn't there. */
export async function readInBucket(url: string): Promise<AssetBytes | null> {
	const object = await findBucketObject(url)
	if (!object) return null
	const { contentLength } = await object.adapter.headObject(object.key)
	return contentLength <= MOST_BYTES ? await resolveAssetBytes(url) : null
}
