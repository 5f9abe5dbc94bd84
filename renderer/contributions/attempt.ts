/** Runs code of a plugin whose failure is nobody else's. */
export function attempt(failure: string, run: () => unknown): void {
	try {
		run()
	} catch (error) {
		console.error(failure, error)
	}
}
