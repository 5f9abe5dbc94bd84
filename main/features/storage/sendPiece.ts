import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { describeNetworkFailure, TemporaryError } from '#ai'
import { Failure, reason, whyOf } from '#shared'
import { Connection, isBusy, NoAnswer } from './connection'

/** If a service takes no bytes for so long, or doesn't answer after the last one, the connection counts as failed. */
const LONGEST_SILENCE_MS = 120_000

/** A file, or a part of it. */
export interface Piece {
	path: string
	start: number
	size: number
	/** The headers of the request, besides the length. */
	headers?: Record<string, string>
	/** Called before the last bytes are sent. If it throws, they aren't, and the service drops the piece. */
	beforeEnd?(): Promise<void>
}

interface Sending {
	/** Returns the address to which the piece is uploaded. Called again for each try. */
	sign(): string | Promise<string>
	/** The connection of the upload that the piece belongs to. By default, the piece gets a connection of its own. */
	connection?: Connection
	/** How many bytes of the piece are sent. */
	onSent?(bytes: number): void
}

/** Sends the piece, if necessary several times, and returns its entity tag. */
export function sendPiece(piece: Piece, { sign, connection = new Connection(), onSent }: Sending): Promise<string> {
	return connection.ask(async (noteSent) => {
		const onRead = (bytes: number) => {
			noteSent()
			onSent?.(bytes)
		}
		const etag = await send(piece, await sign(), connection.signal, onRead)
		connection.hasTaken()
		return etag
	})
}

async function send(piece: Piece, url: string, signal: AbortSignal, onRead: (bytes: number) => void): Promise<string> {
	// The services refuse parts without a length. `request` sends the length even if the body is a stream.
	const { request } = await import('undici')
	const stalled = new AbortController()
	const timer = setTimeout(() => stalled.abort(new NoAnswer(reason('uploadStalled'))), LONGEST_SILENCE_MS)
	const counted = (bytes: number) => {
		timer.refresh()
		onRead(bytes)
	}
	try {
		const { statusCode, headers, body } = await request(url, {
			method: 'PUT',
			headers: { 'content-length': String(piece.size), ...piece.headers },
			body: piece.size > 0 ? Readable.from(readPiece(piece, counted), { objectMode: false }) : null,
			signal: AbortSignal.any([signal, stalled.signal]),
		})
		const answer = await body.text()
		if (statusCode < 300) return String(headers.etag ?? '')
		const refusal = `HTTP ${statusCode}: ${fieldIn(answer, 'Message') ?? answer.slice(0, 200)}`
		if (isBusy(statusCode)) throw new TemporaryError(refusal)
		throw new Error(refusal, { cause: { code: fieldIn(answer, 'Code'), statusCode } })
	} catch (error) {
		stalled.signal.throwIfAborted()
		if (error instanceof Error && 'code' in error) throw new NoAnswer(describeNetworkFailure(error), { cause: error })
		throw error
	} finally {
		clearTimeout(timer)
	}
}

async function* readPiece({ path, start, size, beforeEnd }: Piece, onRead: (bytes: number) => void) {
	let read = 0
	try {
		for await (const chunk of createReadStream(path, { start, end: start + size - 1 })) {
			read += (chunk as Buffer).length
			if (read === size) await beforeEnd?.()
			yield chunk
			// `yield` returns when the next chunk is requested. By then this chunk is being sent, so it is counted.
			onRead(read)
		}
	} catch (cause) {
		// Wrapped, because an error with a `code` counts as a failure of the connection.
		throw new Failure(whyOf(cause), { cause })
	}
	if (read < size) throw new Failure(reason('uploadFileChanged'))
}

/** A field of the service's answer, which is XML or JSON. */
const fieldIn = (answer: string, name: 'Code' | 'Message'): string | undefined =>
	new RegExp(`<${name}>(.*?)</${name}>|"${name}":\\s*"(.*?)"`, 's').exec(answer)?.slice(1).find(Boolean)
