const RETRY_MS = 2000

interface Options {
	/** Fires when the result is not wanted any more. */
	signal?: AbortSignal
	/** Hears of the first failure. */
	onFailure?(error: unknown): void
	schedule?: (callback: () => void, delayMs: number) => unknown
}

/** What was paid for must not be lost to a full disk: it is written again until that works. */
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
