import { stat } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { errorText } from '#shared'
import { Connection, serviceAnswer, statusOf } from './connection'
import { forgetUpload } from './openUploads'
import { sendPiece } from './sendPiece'
import { type BucketService, PART_BYTES, type SentPart } from './services/bucketService'
import type { PutOptions } from './storagePort'

const PARTS_AT_ONCE = 3
/** A signature only has to be valid when the sending begins. */
const SIGNED_FOR_SEC = 3600
/**
 * How long a failed upload waits at most until the service has removed its parts. If parts remain, the next start of
 * the app tries to remove them.
 */
const LONGEST_FAREWELL_MS = 2000
/** Times in HTTP headers are whole seconds, so they may be this much off. */
const CLOCK_STEP_MS = 1000

const appEnds = new AbortController()
const underWay = new Set<Promise<unknown>>()

/** Gives up every upload, and waits a moment while the buckets delete the parts that they already have. */
export async function endUploads(): Promise<void> {
	appEnds.abort()
	await Promise.allSettled(underWay)
}

/**
 * Uploads a file, a large one in parts. The file appears in the bucket whole or not at all. If the upload fails, the
 * service is asked to delete the parts.
 */
export function sendFile(
	service: BucketService,
	path: string,
	key: string,
	{ signal, waits, onOutage, ...options }: PutOptions = {},
): Promise<{ size: number; etag: string }> {
	const ending = signal ? AbortSignal.any([signal, appEnds.signal]) : appEnds.signal
	const connection = new Connection({ signal: ending, waits, onOutage })
	const sending = new Upload(service, path, key, options, connection).send()
	underWay.add(sending)
	const forget = () => underWay.delete(sending)
	sending.then(forget, forget)
	return sending
}

class Upload {
	/** How many bytes of each piece have been sent. */
	private readonly sent: number[] = []

	constructor(
		private readonly service: BucketService,
		private readonly path: string,
		private readonly key: string,
		private readonly options: Pick<PutOptions, 'contentType' | 'onProgress'>,
		private readonly connection: Connection,
	) {}

	async send(): Promise<{ size: number; etag: string }> {
		const { size } = await stat(this.path)
		const isSmall = size < this.service.wholeBelow
		return { size, etag: await (isSmall ? this.sendWhole(size) : this.sendInParts(size)) }
	}

	private sendWhole(size: number): Promise<string> {
		const { key, path, connection, service } = this
		const { contentType } = this.options
		return sendPiece(
			{ path, start: 0, size, contentType },
			{
				connection,
				sign: () => service.sign({ key, method: 'PUT', expiresIn: SIGNED_FOR_SEC, contentType }),
				onSent: (bytes) => this.tellProgress(0, bytes, size),
			},
		)
	}

	private async sendInParts(size: number): Promise<string> {
		const { connection } = this
		const begunAt = performance.now()
		const uploadId = await this.begin()
		const parts: SentPart[] = []
		const unsent = Array.from({ length: Math.ceil(size / PART_BYTES) }, (_, index) => index + 1)
		const sendParts = async () => {
			for (let number = unsent.shift(); number !== undefined; number = unsent.shift()) {
				parts.push({ number, etag: await this.sendPart({ number, uploadId, size }) })
			}
		}
		const lanes = Array.from({ length: PARTS_AT_ONCE }, sendParts)
		try {
			await Promise.all(lanes)
			parts.sort((a, b) => a.number - b.number)
			return await connection.ask(() => this.complete(uploadId, parts, begunAt))
		} catch (error) {
			connection.end(error)
			await Promise.allSettled(lanes)
			await this.forget(Promise.resolve(uploadId))
			throw error
		}
	}

	private async begin(): Promise<string> {
		const { key, service, options, connection } = this
		let answer: Promise<string> | undefined
		try {
			return await connection.ask(() => (answer = serviceAnswer(service.beginParts(key, options.contentType))))
		} catch (error) {
			if (answer) await this.forget(answer)
			throw error
		}
	}

	/**
	 * Removes the parts of an upload. Its id may still be on its way, because the service may have begun the upload
	 * although the request was given up.
	 */
	private async forget(uploadId: Promise<string>): Promise<void> {
		const { key, service } = this
		const abort = (id: string) =>
			service.abortParts(key, id).catch((reason) => {
				console.error(`[storage] the parts of ${key} stay in the bucket: ${errorText(reason)}`)
			})
		const forgotten = uploadId.then(abort, () => {})
		await Promise.race([forgotten, pause(LONGEST_FAREWELL_MS, undefined, { ref: false })])
	}

	private async complete(uploadId: string, parts: SentPart[], begunAt: number): Promise<string> {
		const { key, service } = this
		try {
			return await serviceAnswer(service.completeParts(key, uploadId, parts))
		} catch (error) {
			if (statusOf(error) !== 404) throw error
			// The service also answers 404 if an earlier try has completed the upload, but its answer was lost. So the upload
			// counts as completed if the file in the bucket is no older than the upload. Both times in the headers are of the
			// service's clock.
			const { date = '', etag = '', ...file } = await serviceAnswer(service.head(key))
			const ageMs = Date.parse(date) - Date.parse(file['last-modified'] ?? '')
			if (!(ageMs <= performance.now() - begunAt + CLOCK_STEP_MS)) throw error
			await forgetUpload(uploadId)
			return etag
		}
	}

	private sendPart({ number, uploadId, size }: { number: number; uploadId: string; size: number }): Promise<string> {
		const start = (number - 1) * PART_BYTES
		const query = { partNumber: String(number), uploadId }
		return sendPiece(
			{ path: this.path, start, size: Math.min(PART_BYTES, size - start) },
			{
				connection: this.connection,
				sign: () => this.service.sign({ key: this.key, method: 'PUT', expiresIn: SIGNED_FOR_SEC, query }),
				onSent: (bytes) => this.tellProgress(number, bytes, size),
			},
		)
	}

	private tellProgress(piece: number, bytes: number, total: number): void {
		this.sent[piece] = bytes
		this.options.onProgress?.({ loaded: this.sent.reduce((sum, one) => sum + one, 0), total })
	}
}
