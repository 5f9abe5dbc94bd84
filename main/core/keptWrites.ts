import { setTimeout as pause } from 'node:timers/promises'
import { queueFileTask } from './fileQueue'
import { replaceFile } from './jsonFile'

const RETRY_MS = 2000

interface KeptWrite {
	text: string
	settled(): void
}

/** The texts that couldn't be written yet, by the path of their file. */
const kept = new Map<string, KeptWrite>()
let isRetrying = false

/**
 * `replaceFile` for data that must not get lost. If writing fails, this throws, but keeps the text and tries again
 * every two seconds. `settled` is called when the text is written, or given up by `dropKeptWrite`, but not if a newer
 * text replaces it. Call this inside `queueFileTask` for the same file.
 */
export async function replaceFileInTheEnd(path: string, text: string, settled = () => {}): Promise<void> {
	try {
		await replaceFile(path, text)
	} catch (error) {
		if (!kept.has(path)) console.error(`[files] ${path} could not be written and is tried again:`, error)
		kept.set(path, { text, settled })
		if (!isRetrying) void retryUntilWritten()
		throw error
	}
	kept.delete(path)
	settled()
}

/** The text that couldn't be written to the file yet, or `undefined` if there is none. */
export const keptText = (path: string): string | undefined => kept.get(path)?.text

/** The texts that couldn't be written yet, of all files. */
export const keptTexts = (): string[] => Array.from(kept.values(), ({ text }) => text)

/** Gives up what still has to be written to a file that is about to be deleted. */
export function dropKeptWrite(path: string): void {
	const write = kept.get(path)
	kept.delete(path)
	write?.settled()
}

/** Tries to write all kept texts again. Returns the first error, or `undefined` if everything is written. */
export async function writeKept(): Promise<unknown> {
	const tries = [...kept.keys()].map((path) =>
		queueFileTask(path, async () => {
			const write = kept.get(path)
			if (write) await replaceFileInTheEnd(path, write.text, write.settled)
		}),
	)
	const failed = (await Promise.allSettled(tries)).find(({ status }) => status === 'rejected')
	return (failed as PromiseRejectedResult | undefined)?.reason
}

async function retryUntilWritten(): Promise<void> {
	isRetrying = true
	do {
		await pause(RETRY_MS, undefined, { ref: false })
		await writeKept()
	} while (kept.size > 0)
	isRetrying = false
}
