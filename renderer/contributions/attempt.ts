/** Runs code of a plugin. If the code throws, the error is logged and the caller goes on. */
export function attempt(failure: string, run: () => unknown): void {
	try {
		run()
	} catch (error) {
		console.error(failure, error)
	}
}
