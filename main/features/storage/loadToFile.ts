import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { describeNetworkFailure } from '#ai'
import { Failure, reason } from '#shared'
import { writeWhole } from '../../core/writeWhole'

const LONGEST_SILENCE_MS = 60_000

/** Loads a file of any size. It stands under its name only when it is whole. */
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
		const body = Readable.fromWeb(response.body as ReadableStream)
		body.on('data', () => timer.refresh())
		await writeWhole(path, (unfinished) => pipeline(body, createWriteStream(unfinished)))
	} catch (error) {
		throw new Error(describeNetworkFailure(error), { cause: error })
	} finally {
		clearTimeout(timer)
	}
}
