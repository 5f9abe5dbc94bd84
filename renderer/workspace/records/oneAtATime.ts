/**
 * Returns a function that runs `work`, but never twice at the same time. All calls during a run share one more run
 * after it. `isOutdated` tells a run that another one will follow. `work` has to handle its own errors.
 */
export function oneAtATime(work: (isOutdated: () => boolean) => Promise<void>): () => Promise<void> {
	let running: Promise<void> | undefined
	let isAskedAgain = false
	const run = async () => {
		try {
			do {
				isAskedAgain = false
				await work(() => isAskedAgain)
			} while (isAskedAgain)
		} finally {
			running = undefined
		}
	}
	return () => {
		if (running) isAskedAgain = true
		running ??= run()
		return running
	}
}
