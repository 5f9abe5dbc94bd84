import type { MimeCategory } from './storageMime'

/** The services that a bucket can belong to, in the order in which the user sees them. */
export const STORAGE_KINDS = ['tos', 'cos', 'oss'] as const
export type StorageKind = (typeof STORAGE_KINDS)[number]

/** One of the user's buckets, as pages see it. They never get its secret. */
export interface StorageConfigView {
	id: string
	kind: StorageKind
	name: string
	region: string
	endpoint: string
	bucket: string
	/** The address at which a CDN serves the bucket's files publicly. */
	cdnBase?: string
	/** The folder that the app uses, ending in "/". Empty if the app uses the whole bucket. */
	rootPrefix: string
	/** Whether a bucket at Tencent Cloud (`cos`) makes small pictures and posters. The other services always do. */
	mediaProcessing: boolean
	accessKeyIdMasked: string
	hasSecret: boolean
	enabled: boolean
	isDefault: boolean
	updatedAt: string
}

export type ConnectionTest =
	{ ok: true; latencyMs: number; sampleCount: number } | { ok: false; latencyMs: number; error: string }

/** A folder in a bucket. Keys and prefixes in pages are relative to the bucket's `rootPrefix`. */
export interface BucketFolder {
	name: string
	prefix: string
}

export interface BucketFile {
	key: string
	name: string
	size: number
	lastModified: string
	etag: string
	mime: string
	category: MimeCategory
	url: string
	/** A small picture, or a frame of a film. */
	thumbUrl: string | null
}

interface BucketPage {
	/** The configuration that was used. */
	configId: string
	prefix: string
	files: BucketFile[]
	/** Where the next page begins. `null` after the last one. */
	nextCursor: string | null
	/** The bucket has a CDN, whose URLs never expire. Films still get URLs of the bucket itself, which do. */
	stableUrls: boolean
	urlExpiresAt: number | null
}

export interface BucketListing extends BucketPage {
	folders: BucketFolder[]
}

export interface BucketSearchResult extends BucketPage {
	query: string
	/** How many files this call has looked at. */
	scanned: number
	/** The search has stopped at a limit. With `nextCursor` it can continue. */
	truncated: boolean
}

export interface QueuedUploads {
	/** Empty when there was nothing to upload. */
	batchId: string
	uploads: { uploadId: string; name: string; key: string }[]
	/** The files that were refused, and why. */
	skipped: { path: string; message: string }[]
}

/** An event of an upload. Every window gets the events of all uploads. */
export type TransferEvent =
	| { kind: 'queued'; uploadId: string; batchId: string; name: string; key: string; total: number }
	/** `outage`: why the connection has failed. The upload goes on once it is back. */
	| { kind: 'progress'; uploadId: string; batchId: string; loaded: number; total: number; outage?: string }
	| { kind: 'done'; uploadId: string; batchId: string; key: string; size: number; etag: string }
	| { kind: 'error'; uploadId: string; batchId: string; message: string }
	| { kind: 'cancelled'; uploadId: string; batchId: string }
	| { kind: 'batch-done'; batchId: string; ok: number; failed: number }

/** A file of the assets folder, as it can be chosen for an upload. */
export interface LocalAsset {
	name: string
	size: number
	mtime: string
	mime: string
	category: MimeCategory
	assetUrl: string
}
