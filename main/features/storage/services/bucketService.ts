import { Failure, reason } from '#shared'
import type { ListOptions, StorageContext, StoragePort, StoredObject } from '../storagePort'

export interface SignRequest {
	key: string
	method?: 'GET' | 'PUT'
	/** In seconds. */
	expiresIn: number
	query?: Record<string, string>
	/** The headers that the request will have. */
	headers?: Record<string, string>
}

export interface SentPart {
	number: number
	etag: string
}

/** What differs between the services. Each one is asked through its own package. */
export interface BucketService {
	/** Files below this many bytes are sent in one piece. */
	wholeBelow: number
	/**
	 * The header with which a file that is sent in one piece doesn't replace another one. `undefined` if the service
	 * doesn't allow it with signed addresses. Files that must be new are then sent in parts.
	 */
	newOnly?: Record<string, string>
	/** Makes the service answer with a small picture; undefined when this bucket can't. */
	thumbQuery(width: number, height: number): string | undefined
	/** Makes the service answer with a frame of the film. */
	posterQuery(atMs: number, width: number): string | undefined
	sign(request: SignRequest): string | Promise<string>
	/** Signs an address with a query that `thumbQuery` or `posterQuery` has made. */
	signProcessed(key: string, query: string, expiresIn: number): string | Promise<string>
	/** `folders` holds the prefixes of the folders. */
	list(options: Required<ListOptions>): Promise<{
		folders: string[]
		files: Omit<StoredObject, 'name'>[]
		nextCursor: string | null
	}>
	/** Asks about a file, and returns the headers of the answer. */
	head(key: string): Promise<Record<string, string | undefined>>
	/** Up to a thousand keys. */
	delete: StoragePort['deleteObjects']
	/** Opens an upload in parts and answers its id. Until it is completed or aborted, its parts lie in the bucket unseen. */
	beginParts(key: string, contentType?: string): Promise<string>
	/** Makes one file of the parts and answers its entity tag. With `mustBeNew` it replaces no other file. */
	completeParts(key: string, uploadId: string, parts: SentPart[], mustBeNew?: boolean): Promise<string>
	abortParts(key: string, uploadId: string): Promise<unknown>
}

export type BucketServiceMaker = (context: StorageContext) => Promise<BucketService>

/** How long one request of a service's package may take. */
export const REQUEST_TIMEOUT_MS = 60_000

export const PART_BYTES = 8 * 1024 * 1024

/**
 * Whether the endpoint leads to this bucket only. The service's own hosts serve all buckets, unless the bucket's name
 * comes first.
 */
export const isOwnDomain = ({ endpoint, bucket }: StorageContext, serviceHosts: RegExp): boolean =>
	endpoint !== '' && (!serviceHosts.test(endpoint) || endpoint.startsWith(`${bucket}.`))

export function requiredRegion(region: string | undefined): string {
	if (!region) throw new Failure(reason('noRegion'))
	return region
}
