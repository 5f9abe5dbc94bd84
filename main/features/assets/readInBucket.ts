import { findBucketObject } from '../storage/findBucketObject'
import { type AssetBytes, resolveAssetBytes } from './assetBytes'

/** Larger files aren't read, because the page holds the whole file in its memory. */
const MOST_BYTES = 100 * 1024 * 1024

/**
 * Reads a file in one of the user's buckets for a page, which can show such files but not read them itself. `null` if
 * the URL leads to no bucket, or if the file is too large.
 */
export async function readInBucket(url: string): Promise<AssetBytes | null> {
	const object = await findBucketObject(url)
	if (!object) return null
	const { contentLength } = await object.adapter.headObject(object.key)
	return contentLength <= MOST_BYTES ? await resolveAssetBytes(url) : null
}
