/**
 * Makes work that any number of people may ask for, but that runs once at a time. Those who ask meanwhile are answered
 * together by one more run, and the one before it learns that it is outdated.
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
