/*
 * Fetches a release's archive and checks it against the size and the SHA-512 hash that the release
 * states. The bytes flow from the response through a counter to the disk, and the finished file is
 * then read again for the hash.
 */
import { createHash } from 'node:crypto'
import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, rm } from 'node:fs/promises'
import { dirname } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { Failure, reason } from '#shared'
import type { Release } from './release'

const STALLED_AFTER_MS = 60_000

/** Downloads a release's archive. If it isn't exactly the signed one, the file is deleted and the download fails. */
export async function downloadArchive(
	release: Release,
	path: string,
	onProgress: (percent: number) => void,
): Promise<void> {
	const stalled = new AbortController()
	// Limits the silence, not the whole download: each chunk starts the minute anew. The wait for
	// the response counts too.
	const waiting = setTimeout(() => stalled.abort(new Failure(reason('updateStalled'))), STALLED_AFTER_MS)
	let received = 0
	async function* count(chunks: AsyncIterable<Uint8Array>) {
		for await (const chunk of chunks) {
			waiting.refresh()
			received += chunk.length
			// Stops before the surplus chunk is written, so an endless response can't fill the
			// disk.
			if (received > release.size) throw new Failure(reason('updateTooLarge'))
			onProgress((received / release.size) * 100)
			yield chunk
		}
	}
	try {
		const response = await fetch(release.url, { signal: stalled.signal })
		if (!response.ok || !response.body) throw new Failure(reason('updateRefused', { status: response.status }))
		await mkdir(dirname(path), { recursive: true })
		await pipeline(Readable.fromWeb(response.body as ReadableStream), count, createWriteStream(path))
		await assertIntact(release, path)
	} catch (error) {
		// Covers partly written files as well; `force` allows for there being none yet.
		await rm(path, { force: true })
		throw error
	} finally {
		clearTimeout(waiting)
	}
}

export async function assertIntact(release: Release, path: string): Promise<void> {
	const hash = createHash('sha512')
	await pipeline(createReadStream(path), hash)
	if (hash.digest('base64') !== release.sha512) throw new Failure(reason('updateDamaged'))
}
