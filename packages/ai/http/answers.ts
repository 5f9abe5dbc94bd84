/** A vendor's answer as a record; one that is no JSON counts as empty. */
export async function readJson<Answer extends object>(response: Response): Promise<Partial<Answer>> {
	const answer: unknown = await response.json().catch(() => undefined)
	return typeof answer === 'object' && answer !== null ? (answer as Partial<Answer>) : {}
}

/** Fetches a result by its address, without our credentials. `failure` makes the message from the status. */
export async function downloadResult(url: string, failure: (status: number) => string): Promise<Uint8Array> {
	const response = await fetch(url)
	if (!response.ok) throw new Error(failure(response.status))
	return new Uint8Array(await response.arrayBuffer())
}

/** The reasons behind a request that got no answer: "fetch failed" alone helps nobody. */
export function describeNetworkFailure(error: unknown): string {
	if (!(error instanceof Error)) return String(error)
	const { cause } = error
	const deeper = cause instanceof Error && cause.cause instanceof Error ? ` → ${cause.cause.message}` : ''
	const detail = cause instanceof Error ? cause.message + deeper : cause === undefined ? '' : String(cause)
	return detail || error.message
}
