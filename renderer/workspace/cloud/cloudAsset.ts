import type { BucketFile } from '#shared'

/** A file of a bucket, as it is handed to the canvas. */
export interface CloudAssetRef extends Pick<BucketFile, 'key' | 'name' | 'mime' | 'category' | 'url' | 'thumbUrl'> {
	/** Empty for the default bucket. */
	configId: string
	/**
	 * When `url` expires. `null` if the bucket has a CDN, because the CDN's URLs never expire. For a film, `null` means
	 * that the time is unknown, because films always have URLs of the bucket itself.
	 */
	urlExpiresAt: number | null
}

/** The folders on the way from the root to `prefix`. Only the root has no label. */
export function prefixBreadcrumbs(prefix: string): { label?: string; prefix: string }[] {
	const segments = prefix.split('/').filter(Boolean)
	const folders = segments.map((label, index) => ({ label, prefix: `${segments.slice(0, index + 1).join('/')}/` }))
	return [{ prefix: '' }, ...folders]
}
