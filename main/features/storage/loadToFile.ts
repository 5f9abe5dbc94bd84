import { mkdir, writeFile } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { describeNetworkFailure } from '#ai'
import { Failure, reason } from '#shared'
import { writeWhole } from '../../core/writeWhole'

const LONGEST_SILENCE_MS = 60_000

/** Downloads a file of any size. The file gets its name only once it is complete. */
export async function loadToFile(url: string, path: string): Promise<void> {
	const stalled = new AbortController()
	const timer = setTimeout(() => stalled.abort(new Failure(reason('silence'))), LONGEST_SILENCE_MS)
	try {
		const response = await fetch(url, { signal: stalled.signal })
		if (!response.ok || !response.body) {
			const name = decodeURIComponent(basename(new URL(url).pathname))
			throw new Failure(reason('objectNotLoaded', { name, status: response.status }))
		}
		await mkdir(dirname(path), { recursive: true, mode: 0o700 })
		const pieces = heard(response.body, () => timer.refresh())
		// Unlike a write stream, `writeFile` has closed the file when it fails, so the file can be deleted.
		await writeWhole(path, (unfinished) => writeFile(unfinished, pieces))
	} catch (error) {
		throw new Error(describeNetworkFailure(error), { cause: error })
	} finally {
		clearTimeout(timer)
	}
}

async function* heard(pieces: AsyncIterable<Uint8Array>, onPiece: () => void): AsyncGenerator<Uint8Array> {
	for await (const piece of pieces) {
		onPiece()
		yield piece
	}
}
