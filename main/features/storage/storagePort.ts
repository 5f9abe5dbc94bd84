import { type BucketFolder, type ConnectionTest, encodeKeyForUrl, normalizeEndpoint, type StorageKind } from '#shared'

/** What the adapter of a service needs to reach the user's bucket. */
export interface StorageContext {
	configId: string
	kind: StorageKind
	accessKeyId: string
	accessKeySecret: string
	region: string
	/** The host without the protocol. */
	endpoint: string
	secure: boolean
	bucket: string
	cdnBase?: string
	rootPrefix: string
	mediaProcessing: boolean
}

type BucketPlace = Pick<StorageContext, 'kind' | 'endpoint' | 'region' | 'bucket'>

/** Identifies a bucket at its address. The user may change both in a configuration. */
export const identityOf = ({ kind, endpoint, region, bucket }: BucketPlace): string =>
	[kind, normalizeEndpoint(endpoint).host, region, bucket].join(' ')

type NamedBucket = Pick<StorageContext, 'kind' | 'bucket'>

/**
 * Whether both are probably the same bucket, perhaps at different endpoints. A service has no two buckets of one name.
 */
export const isSameBucket = (a: NamedBucket, b: NamedBucket): boolean => a.kind === b.kind && a.bucket === b.bucket

export interface StoredObject {
	key: string
	name: string
	size: number
	lastModified: string
	etag: string
}

export interface ObjectPage {
	folders: BucketFolder[]
	files: StoredObject[]
	nextCursor: string | null
}

export interface ListOptions {
	prefix: string
	cursor?: string | null
	limit?: number
	/** Every file below the prefix; otherwise one level, with its folders. */
	recursive?: boolean
}

export interface SignOptions {
	/** In seconds. */
	expiresIn?: number
	/** The browser saves the file under this name. */
	attachmentName?: string
	bypassCdn?: boolean
}

export interface PutOptions {
	contentType?: string
	signal?: AbortSignal
	onProgress?(sent: { loaded: number; total: number }): void
	/** The connection has failed or the service is busy. The upload goes on if that ends in time. */
	onOutage?(failure: Error): void
	/**
	 * Waits also if the service can't be reached yet. Otherwise the upload fails if the service takes nothing within the
	 * first seconds.
	 */
	waits?: boolean
	/** The upload fails if the bucket has a file with this key. Otherwise it replaces that file. */
	mustBeNew?: boolean
}

/** One bucket of any service. All keys include the root folder. */
export interface StoragePort {
	kind: StorageKind
	listObjects(options: ListOptions): Promise<ObjectPage>
	signGetUrl(key: string, options?: SignOptions): Promise<string>
	signThumbUrl(key: string, options?: { w?: number; h?: number; expiresIn?: number }): Promise<string>
	signPosterUrl(key: string, options?: { atMs?: number; w?: number; expiresIn?: number }): Promise<string>
	putFile(path: string, key: string, options?: PutOptions): Promise<{ key: string; size: number; etag: string }>
	/** Removes the parts of an upload that won't be finished. */
	abortUpload(key: string, uploadId: string): Promise<unknown>
	deleteObjects(keys: string[]): Promise<{ deleted: string[]; failed: { key: string; message: string }[] }>
	/** The key ends in "/". */
	createFolder(key: string): Promise<void>
	headObject(key: string): Promise<{ contentLength: number; contentType: string; etag: string; lastModified?: string }>
	ping(): Promise<ConnectionTest>
}

/** A week, because some services sign for no longer. */
export const SIGNED_URL_TTL_SEC = 604_800

/** How many keys one request deletes. */
export const STORAGE_BATCH = 1000

export function cdnUrlFor({ cdnBase }: StorageContext, key: string, query?: string): string | undefined {
	return cdnBase && `${cdnBase}/${encodeKeyForUrl(key)}${query ? `?${query}` : ''}`
}

export const attachmentDisposition = (name: string): string =>
	`attachment; filename*=UTF-8''${encodeURIComponent(name)}`
