/** Settles as `work` does, but rejects as soon as the signal fires. */
export function unlessAborted<Result>(signal: AbortSignal, work: Promise<Result>): Promise<Result> {
	let end = () => {}
	const aborted = new Promise<never>((_, reject) => {
		end = () => reject(signal.reason)
		if (signal.aborted) end()
		signal.addEventListener('abort', end)
	})
	return Promise.race([work, aborted]).finally(() => signal.removeEventListener('abort', end))
}
