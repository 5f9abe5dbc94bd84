import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { PassingError } from '#ai'
import { Failure, reason } from '#shared'

const TRIES = 3
const RETRY_DELAY_MS = 1000
/** A service that takes no more bytes, or says nothing after the last one, is given up. */
const LONGEST_SILENCE_MS = 120_000

/** A file, or a part of it. */
export interface Piece {
	path: string
	start: number
	size: number
	contentType?: string
}

interface Sending {
	/** The address to put the piece at; asked for again for each try. */
	sign(): string | Promise<string>
	signal?: AbortSignal
	/** How many bytes of the piece are sent. */
	onSent?(bytes: number): void
}

/** Sends the piece until the service has taken it, and answers its entity tag. */
export async function sendPiece(piece: Piece, sending: Sending): Promise<string> {
	for (let tries = 1; ; tries++) {
		try {
			return await send(piece, sending)
		} catch (error) {
			sending.signal?.throwIfAborted()
			if (!(error instanceof PassingError) || tries === TRIES) throw error
			await pause(RETRY_DELAY_MS * tries, undefined, { signal: sending.signal })
		}
	}
}

async function send(piece: Piece, { sign, signal, onSent }: Sending): Promise<string> {
	// Unlike `fetch` it tells the service how long the body is: no service takes a part without that.
	const { request } = await import('undici')
	const url = await sign()
	const stalled = new AbortController()
	const timer = setTimeout(() => stalled.abort(new Failure(reason('uploadStalled'))), LONGEST_SILENCE_MS)
	const counted = (bytes: number) => {
		timer.refresh()
		onSent?.(bytes)
	}
	try {
		const { statusCode, headers, body } = await request(url, {
			method: 'PUT',
			headers: {
				'content-length': String(piece.size),
				...(piece.contentType && { 'content-type': piece.contentType }),
			},
			body: piece.size > 0 ? Readable.from(readPiece(piece, counted), { objectMode: false }) : null,
			signal: signal ? AbortSignal.any([signal, stalled.signal]) : stalled.signal,
		})
		const answer = await body.text()
		if (statusCode < 300) return String(headers.etag ?? '')
		const refusal = `HTTP ${statusCode}: ${refusalIn(answer)}`
		throw statusCode >= 500 || statusCode === 429 ? new PassingError(refusal) : new Error(refusal)
	} catch (error) {
		stalled.signal.throwIfAborted()
		if (error instanceof Error && 'code' in error) throw new PassingError(error.message, { cause: error })
		throw error
	} finally {
		clearTimeout(timer)
	}
}

async function* readPiece({ path, start, size }: Piece, onRead: (bytes: number) => void) {
	let read = 0
	for await (const chunk of createReadStream(path, { start, end: start + size - 1 })) {
		yield chunk
		// The next one is asked for once this one is on its way.
		read += (chunk as Buffer).length
		onRead(read)
	}
}

/** What the service says, in XML or in JSON. */
function refusalIn(answer: string): string {
	const found = /<Message>(.*?)<\/Message>|"Message":\s*"(.*?)"/s.exec(answer)
	return found?.[1] ?? found?.[2] ?? answer.slice(0, 200)
}
