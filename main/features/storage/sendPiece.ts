import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { describeNetworkFailure, PassingError } from '#ai'
import { errorText, Failure, reason } from '#shared'
import { Line, NoAnswer } from './line'

/** A service that takes no more bytes, or says nothing after the last one, is asked anew. */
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
	/** That of the whole upload, for one of several pieces. */
	line?: Line
	/** How many bytes of the piece are sent. */
	onSent?(bytes: number): void
}

/** Sends the piece until the service has taken it, and answers its entity tag. */
export function sendPiece(piece: Piece, { sign, line = new Line(), onSent }: Sending): Promise<string> {
	return line.ask(async (noteSent) => {
		const onRead = (bytes: number) => {
			noteSent()
			onSent?.(bytes)
		}
		const etag = await send(piece, await sign(), line.signal, onRead)
		line.hasTaken()
		return etag
	})
}

async function send(piece: Piece, url: string, signal: AbortSignal, onRead: (bytes: number) => void): Promise<string> {
	// Unlike `fetch` it tells the service how long the body is: no service takes a part without that.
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
			headers: {
				'content-length': String(piece.size),
				...(piece.contentType && { 'content-type': piece.contentType }),
			},
			body: piece.size > 0 ? Readable.from(readPiece(piece, counted), { objectMode: false }) : null,
			signal: AbortSignal.any([signal, stalled.signal]),
		})
		const answer = await body.text()
		if (statusCode < 300) return String(headers.etag ?? '')
		const refusal = `HTTP ${statusCode}: ${wordIn(answer, 'Message') ?? answer.slice(0, 200)}`
		if (statusCode >= 500 || statusCode === 429) throw new PassingError(refusal)
		throw new Error(refusal, { cause: { code: wordIn(answer, 'Code') } })
	} catch (error) {
		stalled.signal.throwIfAborted()
		if (error instanceof Error && 'code' in error) throw new NoAnswer(describeNetworkFailure(error), { cause: error })
		throw error
	} finally {
		clearTimeout(timer)
	}
}

async function* readPiece({ path, start, size }: Piece, onRead: (bytes: number) => void) {
	let read = 0
	try {
		for await (const chunk of createReadStream(path, { start, end: start + size - 1 })) {
			yield chunk
			// The next one is asked for once this one is on its way.
			read += (chunk as Buffer).length
			onRead(read)
		}
	} catch (cause) {
		// Its code would make a failure of the connection of it.
		throw new Error(errorText(cause), { cause })
	}
	if (read < size) throw new Failure(reason('uploadFileShrank'))
}

/** What the service says, in XML or in JSON. */
const wordIn = (answer: string, name: 'Code' | 'Message'): string | undefined =>
	new RegExp(`<${name}>(.*?)</${name}>|"${name}":\\s*"(.*?)"`, 's').exec(answer)?.slice(1).find(Boolean)
