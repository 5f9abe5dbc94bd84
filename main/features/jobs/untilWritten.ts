const RETRY_MS = 2000

interface Options {
	/** Once this has fired, the next failure ends the tries. */
	signal?: AbortSignal
	/** Called once, when the first try has failed. */
	onFailure?(error: unknown): void
	schedule?: (callback: () => void, delayMs: number) => unknown
}

/** Repeats a write that fails, because a result that was paid for must not be lost when the disk is full. */
export async function untilWritten<Result>(
	write: () => Promise<Result>,
	{ signal, onFailure, schedule = setTimeout }: Options = {},
): Promise<Result> {
	for (let tries = 1; ; tries++) {
		try {
			return await write()
		} catch (error) {
			if (signal?.aborted) throw error
			if (tries === 1) {
				console.error('[jobs] cannot write, trying again until it works:', error)
				onFailure?.(error)
			}
			await new Promise<void>((resolve) => void schedule(resolve, RETRY_MS))
		}
	}
}
