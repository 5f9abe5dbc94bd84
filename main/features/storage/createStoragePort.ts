import { basename, errorText, Failure, reason, whyOf } from '#shared'
import { plainRefusal } from './plainRefusal'
import { sendFile } from './sendFile'
import { sendPiece } from './sendPiece'
import type { BucketService } from './services/bucketService'
import {
	attachmentDisposition,
	cdnUrlFor,
	SIGNED_URL_TTL_SEC,
	STORAGE_BATCH,
	type StorageContext,
	type StoragePort,
} from './storagePort'

/** Shorter than `ANSWER_TIMEOUT_SEC`, because the user waits for the result of the connection test. */
const PING_TIMEOUT_SEC = 15
const ANSWER_TIMEOUT_SEC = 30

/** Makes the functions for one bucket. `service` has what differs between the services, and the rest is the same. */
export function createStoragePort(context: StorageContext, service: BucketService): StoragePort {
	const { kind, rootPrefix } = context
	const signProcessed = async (key: string, query: string, expiresIn = SIGNED_URL_TTL_SEC) =>
		cdnUrlFor(context, key, query) ?? (await service.signProcessed(key, query, expiresIn))

	/**
	 * Asks the service about a file, which needn't exist. Returns the error if its reason is known, such as a refused
	 * key.
	 */
	const refusalOf = (key: string, seconds?: number): Promise<unknown> =>
		answered(service.head(key), seconds).then(
			() => undefined,
			(error) => (typeof whyOf(error) === 'object' ? error : undefined),
		)

	const port: StoragePort = {
		kind,
		async listObjects({ prefix, cursor = null, limit = 60, recursive = false }) {
			const page = await answered(service.list({ prefix, cursor, limit, recursive }))
			return {
				folders: page.folders.map((folder) => ({ name: basename(folder), prefix: folder })),
				files: page.files.map((file) => ({ ...file, name: file.key.split('/').at(-1) ?? '' })),
				nextCursor: page.nextCursor,
			}
		},
		async signGetUrl(key, { expiresIn = SIGNED_URL_TTL_SEC, attachmentName, bypassCdn } = {}) {
			const stable = attachmentName || bypassCdn ? undefined : cdnUrlFor(context, key)
			const query = attachmentName
				? { 'response-content-disposition': attachmentDisposition(attachmentName) }
				: undefined
			return stable ?? (await service.sign({ key, expiresIn, query }))
		},
		async signThumbUrl(key, { w = 320, h = 320, expiresIn } = {}) {
			const query = service.thumbQuery(w, h)
			return query ? await signProcessed(key, query, expiresIn) : await port.signGetUrl(key, { expiresIn })
		},
		async signPosterUrl(key, { atMs = 1000, w = 320, expiresIn } = {}) {
			const query = service.posterQuery(atMs, w)
			if (query) return await signProcessed(key, query, expiresIn)
			throw new Error('This bucket does not have CI (Data Processing) enabled, cannot generate video poster')
		},
		async putFile(path, key, options) {
			try {
				return { key, ...(await sendFile(service, path, key, options)) }
			} catch (error) {
				// A refused upload doesn't always say why. Asking about the file may give a reason that the user can fix.
				throw (errorText(error).startsWith('HTTP 403') && (await refusalOf(key))) || plainRefusal(error)
			}
		},
		abortUpload: (key, uploadId) => answered(service.abortParts(key, uploadId)),
		async deleteObjects(keys) {
			const result: Awaited<ReturnType<StoragePort['deleteObjects']>> = { deleted: [], failed: [] }
			for (let start = 0; start < keys.length; start += STORAGE_BATCH) {
				const batch = keys.slice(start, start + STORAGE_BATCH)
				// A failed batch doesn't end the call, because the files of other batches may be deleted already.
				const { deleted, failed } = await answered(service.delete(batch)).catch((error) => ({
					deleted: [],
					failed: batch.map((key) => ({ key, message: errorText(error) })),
				}))
				result.deleted.push(...deleted)
				result.failed.push(...failed)
			}
			return result
		},
		async createFolder(key) {
			const sign = () => service.sign({ key, method: 'PUT', expiresIn: 60 })
			await answered(sendPiece({ path: '', start: 0, size: 0 }, { sign }))
		},
		async headObject(key) {
			const headers = await answered(service.head(key))
			return {
				contentLength: Number(headers['content-length'] ?? 0),
				contentType: headers['content-type'] ?? 'application/octet-stream',
				etag: headers.etag?.replaceAll('"', '') ?? '',
				lastModified: headers['last-modified'],
			}
		},
		async ping() {
			const startedAt = performance.now()
			const latency = () => Math.round(performance.now() - startedAt)
			try {
				const root = service.list({ prefix: rootPrefix, cursor: null, limit: 10, recursive: false })
				const { files, folders } = await answered(root, PING_TIMEOUT_SEC)
				// Some endpoints list files, but refuse to send or take any. So the test also asks about a file.
				const refusal = await refusalOf(`${rootPrefix}any`, PING_TIMEOUT_SEC)
				if (refusal) throw refusal
				return { ok: true, latencyMs: latency(), sampleCount: files.length + folders.length }
			} catch (error) {
				return { ok: false, latencyMs: latency(), error: errorText(error) }
			}
		},
	}
	return port
}

/** Limits how long an answer may take, because a service's package may repeat a failed request several times. */
async function answered<Answer>(answer: Promise<Answer>, seconds = ANSWER_TIMEOUT_SEC): Promise<Answer> {
	let timer: NodeJS.Timeout | undefined
	const silence = new Promise<never>((_, reject) => {
		timer = setTimeout(() => reject(new Failure(reason('storageSilent', { seconds }))), seconds * 1000)
	})
	try {
		return await Promise.race([answer, silence])
	} catch (error) {
		throw plainRefusal(error)
	} finally {
		clearTimeout(timer)
	}
}
