const LONGEST_WAIT_MS = 30 * 60_000

/** Some vendors answer only once the picture is there, and `fetch` gives up after five minutes by itself. */
export async function allowLongRequests(): Promise<void> {
	const { Agent, setGlobalDispatcher } = await import('undici')
	setGlobalDispatcher(new Agent({ headersTimeout: LONGEST_WAIT_MS, bodyTimeout: LONGEST_WAIT_MS }))
}
