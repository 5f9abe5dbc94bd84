import { setTimeout as pause } from 'node:timers/promises'
import { queueFileTask } from './fileQueue'
import { replaceFile } from './jsonFile'

const RETRY_MS = 2000

interface KeptWrite {
	text: string
	settled(): void
}

/** What files should hold by now, though the disk has not taken it. */
const kept = new Map<string, KeptWrite>()
let isRetrying = false

/**
 * `replaceFile` for what can't be made again: a text that the disk doesn't take is kept, and tried again every two
 * seconds until it, or a newer one, is written. The first failure is thrown all the same. `settled` is called once
 * nothing is left to write. Call it from a task of the file's own queue.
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

/** What the file will hold once the disk takes it; nothing when it holds that already. */
export const keptText = (path: string): string | undefined => kept.get(path)?.text

/** The same of all files. */
export const keptTexts = (): string[] => Array.from(kept.values(), ({ text }) => text)

/** The file is to go, so there is nothing left to write. */
export function dropKeptWrite(path: string): void {
	const write = kept.get(path)
	kept.delete(path)
	write?.settled()
}

/** Tries everything that is kept once more, and answers why some of it still can't be written. */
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
