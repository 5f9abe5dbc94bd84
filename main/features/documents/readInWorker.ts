/*
 * Runs `readDocument` in a worker thread and settles with whatever comes first: its text, an
 * error, its end, a cancellation or the time limit.
 */
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { Failure, reason, withDetail } from '#shared'
import { appDir } from '../../core/appDir'
import type { DocumentBytes } from './readDocument'

const LONGEST_MINUTES = 3

/** Reads a document in a thread of its own, and ends this thread afterwards. */
export async function readInWorker(document: DocumentBytes, signal?: AbortSignal): Promise<string> {
	// A signal that is already aborted sends no `abort` event, so the listener below would miss
	// it.
	signal?.throwIfAborted()
	const worker = new Worker(join(appDir, 'dist/documents/documentWorker.js'), { workerData: document })
	let timer: NodeJS.Timeout | undefined
	try {
		return await new Promise<string>((resolve, reject) => {
			worker.once('message', resolve)
			worker.once('error', (cause) =>
				reject(new Failure(withDetail(reason('documentUnreadable'), cause.message), { cause })),
			)
			// Matters only if the thread ends without an answer. After a message, this rejection
			// has no effect.
			worker.once('exit', () => reject(new Failure(reason('documentUnreadable'))))
			signal?.addEventListener('abort', () => reject(signal.reason), { once: true })
			const minutes = LONGEST_MINUTES
			timer = setTimeout(() => reject(new Failure(reason('timedOut', { minutes }))), minutes * 60_000)
		})
	} finally {
		clearTimeout(timer)
		await worker.terminate()
	}
}
