/*
 * Streams a response into a file chunk by chunk, while a timer watches for silence and a counter
 * for size, and either of them can end the transfer.
 */
import { createWriteStream } from 'node:fs'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { describeNetworkFailure } from '#ai'
import { Failure, reason } from '#shared'
import { pluginFetch } from './pluginFetch'

const LONGEST_SILENCE_MS = 60_000

/** Downloads from an untrusted URL. Fails if the file is larger than `maxMb`, or if no data arrives for a minute. */
export async function downloadToFile(url: string, path: string, maxMb: number): Promise<Response> {
	const stalled = new AbortController()
	const timer = setTimeout(() => stalled.abort(new Failure(reason('silence'))), LONGEST_SILENCE_MS)
	const maxBytes = maxMb * 1024 * 1024
	let received = 0
	async function* count(chunks: AsyncIterable<Uint8Array>) {
		for await (const chunk of chunks) {
			// Each chunk restarts the minute, so a slow download as a whole may take longer than
			// that.
			timer.refresh()
			received += chunk.length
			// Checked before the chunk is passed on: with `maxMb` 1, at most 1,048,576 bytes go to
			// the file.
			if (received > maxBytes) throw new Failure(reason('downloadTooLarge', { size: maxMb }))
			yield chunk
		}
	}
	try {
		const response = await pluginFetch(url, { signal: stalled.signal })
		if (!response.ok) {
			const status = `${response.status} ${response.statusText}`.trim()
			throw new Failure(reason('pluginDownloadRefused', { status }))
		}
		// A response without a body gives an empty file.
		await pipeline(
			Readable.fromWeb((response.body ?? new Blob().stream()) as ReadableStream),
			count,
			createWriteStream(path),
		)
		return response
	} catch (error) {
		throw new Error(describeNetworkFailure(error), { cause: error })
	} finally {
		// Also ends a request whose body was left unread, as after a refusal.
		stalled.abort()
		clearTimeout(timer)
	}
}
