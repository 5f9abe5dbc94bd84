import { stat } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { TemporaryError } from '#ai'
import { errorText, Failure, reason } from '#shared'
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
/** How long `refuseTaken` waits for an answer. */
const LONGEST_LOOK_MS = 5000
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
	private readonly begunAt = performance.now()
	private size = 0
	private changedAt = 0

	constructor(
		private readonly service: BucketService,
		private readonly path: string,
		private readonly key: string,
		private readonly options: Pick<PutOptions, 'contentType' | 'onProgress' | 'mustBeNew'>,
		private readonly connection: Connection,
	) {}

	async send(): Promise<{ size: number; etag: string }> {
		const { size, mtimeMs } = await stat(this.path)
		this.size = size
		this.changedAt = mtimeMs
		const { newOnly, wholeBelow } = this.service
		const needsParts = this.options.mustBeNew && !newOnly && size > 0
		return { size, etag: await (size < wholeBelow && !needsParts ? this.sendWhole() : this.sendInParts()) }
	}

	private async sendWhole(): Promise<string> {
		const { key, path, size, connection, service } = this
		const { contentType, mustBeNew } = this.options
		const headers = { ...(contentType && { 'content-type': contentType }), ...(mustBeNew && service.newOnly) }
		await this.refuseTaken()
		try {
			return await sendPiece(
				{ path, start: 0, size, headers, beforeEnd: this.refuseChanged },
				{
					connection,
					sign: () => service.sign({ key, method: 'PUT', expiresIn: SIGNED_FOR_SEC, headers }),
					onSent: (bytes) => this.tellProgress(0, bytes),
				},
			)
		} catch (error) {
			if (!mustBeNew || statusOf(error) !== 409) throw error
			// The bucket has a file with this key. If the request was repeated, that may be this very file, because an
			// earlier try may have succeeded, though its answer was lost.
			const etag = connection.lastFailure ? await connection.ask(() => this.findStored()) : undefined
			if (etag === undefined) throw new Failure(reason('nameTaken'), { cause: error })
			return etag
		}
	}

	private async sendInParts(): Promise<string> {
		const { connection } = this
		const uploadId = await this.begin()
		const parts: SentPart[] = []
		const unsent = Array.from({ length: Math.ceil(this.size / PART_BYTES) }, (_, index) => index + 1)
		const sendParts = async () => {
			for (let number = unsent.shift(); number !== undefined; number = unsent.shift()) {
				parts.push({ number, etag: await this.sendPart(number, uploadId) })
			}
		}
		const lanes = Array.from({ length: PARTS_AT_ONCE }, sendParts)
		try {
			await Promise.all(lanes)
			parts.sort((a, b) => a.number - b.number)
			await this.refuseTaken()
			return await connection.ask(() => this.complete(uploadId, parts))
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
				if (statusOf(reason) === 404) return forgetUpload(id)
				console.error(`[storage] the parts of ${key} stay in the bucket: ${errorText(reason)}`)
			})
		const forgotten = uploadId.then(abort, () => {})
		await Promise.race([forgotten, pause(LONGEST_FAREWELL_MS, undefined, { ref: false })])
	}

	private async complete(uploadId: string, parts: SentPart[]): Promise<string> {
		const { key, service, options } = this
		try {
			return await serviceAnswer(service.completeParts(key, uploadId, parts, options.mustBeNew))
		} catch (error) {
			const isInTheWay = options.mustBeNew && statusOf(error) === 409
			if (!isInTheWay && statusOf(error) !== 404) throw error
			// An earlier try may have completed the upload, though its answer was lost. Then the service doesn't know the
			// upload any more, and the bucket has this file.
			const etag = isInTheWay && (await this.removeParts(uploadId)) ? undefined : await this.findStored('')
			if (etag === undefined) throw isInTheWay ? new Failure(reason('nameTaken'), { cause: error }) : error
			await forgetUpload(uploadId)
			return etag
		}
	}

	/**
	 * Removes the parts of an upload that the service has refused to complete. Returns `false` if it doesn't know the
	 * upload any more.
	 */
	private async removeParts(uploadId: string): Promise<boolean> {
		try {
			await serviceAnswer(this.service.abortParts(this.key, uploadId))
			return true
		} catch (error) {
			if (error instanceof TemporaryError) throw error
			return statusOf(error) !== 404
		}
	}

	/**
	 * The entity tag of the file in the bucket if it may be this one, because it has the same length and is no older than
	 * the upload. Returns `unseen` if the access key may not ask about files.
	 */
	private async findStored(unseen?: string): Promise<string | undefined> {
		try {
			const { date = '', etag = '', ...file } = await serviceAnswer(this.service.head(this.key))
			// Both times come from the service's clock.
			const ageMs = Date.parse(date) - Date.parse(file['last-modified'] ?? '')
			const isNew = ageMs <= performance.now() - this.begunAt + CLOCK_STEP_MS
			return isNew && Number(file['content-length']) === this.size ? etag : undefined
		} catch (error) {
			if (error instanceof TemporaryError) throw error
			return statusOf(error) === 403 ? unseen : undefined
		}
	}

	/**
	 * Fails if the file must be new, but the bucket already has one with its key. The upload goes on if the service
	 * doesn't tell, because the service itself refuses to replace a file. Only an empty file could replace one, at a
	 * service without `newOnly`.
	 */
	private async refuseTaken(): Promise<void> {
		if (!this.options.mustBeNew) return
		const looking = this.service.head(this.key).then(
			() => true,
			() => false,
		)
		const isTaken = await Promise.race([looking, pause(LONGEST_LOOK_MS, false, { ref: false })])
		if (isTaken) throw new Failure(reason('nameTaken'))
	}

	/** Fails if the file was changed since the upload began. It may be a film that is still being exported. */
	private readonly refuseChanged = async (): Promise<void> => {
		const { size, mtimeMs } = await stat(this.path)
		if (size !== this.size || mtimeMs !== this.changedAt) throw new Failure(reason('uploadFileChanged'))
	}

	private sendPart(number: number, uploadId: string): Promise<string> {
		const start = (number - 1) * PART_BYTES
		const query = { partNumber: String(number), uploadId }
		return sendPiece(
			{ path: this.path, start, size: Math.min(PART_BYTES, this.size - start), beforeEnd: this.refuseChanged },
			{
				connection: this.connection,
				sign: () => this.service.sign({ key: this.key, method: 'PUT', expiresIn: SIGNED_FOR_SEC, query }),
				onSent: (bytes) => this.tellProgress(number, bytes),
			},
		)
	}

	private tellProgress(piece: number, bytes: number): void {
		this.sent[piece] = bytes
		this.options.onProgress?.({ loaded: this.sent.reduce((sum, one) => sum + one, 0), total: this.size })
	}
}
