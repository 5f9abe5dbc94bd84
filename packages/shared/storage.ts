import type { MimeCategory } from './storageMime'

/** Whose object storage a bucket lies in, in the order in which people choose. */
export const STORAGE_KINDS = ['tos', 'cos', 'oss'] as const
export type StorageKind = (typeof STORAGE_KINDS)[number]

/** A bucket of the user's own, as pages see it: never with its secret. */
export interface StorageConfigView {
	id: string
	kind: StorageKind
	name: string
	region: string
	endpoint: string
	bucket: string
	/** Where a CDN serves the bucket's files to everybody. */
	cdnBase?: string
	/** Empty, or a folder that ends in "/": everything else in the bucket is left alone. */
	rootPrefix: string
	/** Does the service make small pictures and posters? Only one kind has to be told. */
	mediaProcessing: boolean
	accessKeyIdMasked: string
	hasSecret: boolean
	enabled: boolean
	isDefault: boolean
	updatedAt: string
}

export type ConnectionTest =
	{ ok: true; latencyMs: number; sampleCount: number } | { ok: false; latencyMs: number; error: string }

/** Keys and prefixes of pages are relative to the root folder of their configuration. */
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
	/** For the next page; null after the last one. */
	nextCursor: string | null
	/** Addresses of a CDN never expire. */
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
	/** The call stopped at a limit: `nextCursor` goes on from there. */
	truncated: boolean
}

export interface QueuedUploads {
	/** Empty when there was nothing to upload. */
	batchId: string
	uploads: { uploadId: string; name: string; key: string }[]
	/** What was refused, and why. */
	skipped: { path: string; message: string }[]
}

/** What happens to the uploads of all windows. */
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
