import { stat } from 'node:fs/promises'
import { errorText } from '#shared'
import { sendPiece } from './sendPiece'
import { type BucketService, PART_BYTES, type SentPart } from './services/bucketService'
import type { PutOptions } from './storagePort'

const PARTS_AT_ONCE = 3
/** Only until the sending has begun. */
const SIGNED_FOR_SEC = 3600

const appEnds = new AbortController()
const underWay = new Set<Promise<unknown>>()

/** Gives up every upload, and waits until no part of them is left in a bucket. */
export async function endUploads(): Promise<void> {
	appEnds.abort()
	await Promise.allSettled(underWay)
}

/**
 * Uploads a file, a large one in parts. It appears in the bucket whole or not at all, and whatever ends the upload early,
 * no part of it stays behind.
 */
export function sendFile(
	service: BucketService,
	path: string,
	key: string,
	{ signal, ...options }: PutOptions = {},
): Promise<{ size: number; etag: string }> {
	const ending = signal ? AbortSignal.any([signal, appEnds.signal]) : appEnds.signal
	const sending = new Upload(service, path, key, options, ending).send()
	underWay.add(sending)
	const forget = () => underWay.delete(sending)
	sending.then(forget, forget)
	return sending
}

class Upload {
	/** The bytes that are sent of each piece. */
	private readonly sent: number[] = []

	constructor(
		private readonly service: BucketService,
		private readonly path: string,
		private readonly key: string,
		private readonly options: Pick<PutOptions, 'contentType' | 'onProgress'>,
		private readonly signal: AbortSignal,
	) {}

	async send(): Promise<{ size: number; etag: string }> {
		this.signal.throwIfAborted()
		const { size } = await stat(this.path)
		const isSmall = size < this.service.wholeBelow
		return { size, etag: await (isSmall ? this.sendWhole(size) : this.sendInParts(size)) }
	}

	private sendWhole(size: number): Promise<string> {
		const { key, path, signal, service } = this
		const { contentType } = this.options
		return sendPiece(
			{ path, start: 0, size, contentType },
			{
				signal,
				sign: () => service.sign({ key, method: 'PUT', expiresIn: SIGNED_FOR_SEC, contentType }),
				onSent: (bytes) => this.tellProgress(0, bytes, size),
			},
		)
	}

	private async sendInParts(size: number): Promise<string> {
		const { key, service } = this
		const uploadId = await service.beginParts(key, this.options.contentType)
		const failure = new AbortController()
		const signal = AbortSignal.any([this.signal, failure.signal])
		const parts: SentPart[] = []
		const unsent = Array.from({ length: Math.ceil(size / PART_BYTES) }, (_, index) => index + 1)
		const sendParts = async () => {
			for (let number = unsent.shift(); number !== undefined; number = unsent.shift()) {
				parts.push({ number, etag: await this.sendPart({ number, uploadId, size, signal }) })
			}
		}
		const lanes = Array.from({ length: PARTS_AT_ONCE }, sendParts)
		try {
			await Promise.all(lanes)
			signal.throwIfAborted()
			parts.sort((a, b) => a.number - b.number)
			return await service.completeParts(key, uploadId, parts)
		} catch (error) {
			failure.abort()
			await Promise.allSettled(lanes)
			await service.abortParts(key, uploadId).catch((reason) => {
				console.error(`[storage] the parts of ${key} stay in the bucket: ${errorText(reason)}`)
			})
			throw error
		}
	}

	private sendPart(part: { number: number; uploadId: string; size: number; signal: AbortSignal }): Promise<string> {
		const { number, uploadId, size, signal } = part
		const start = (number - 1) * PART_BYTES
		const query = { partNumber: String(number), uploadId }
		return sendPiece(
			{ path: this.path, start, size: Math.min(PART_BYTES, size - start) },
			{
				signal,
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
