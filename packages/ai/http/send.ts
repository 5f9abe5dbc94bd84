/** As `fetch`, but when no answer comes the error says why: "fetch failed" alone helps nobody. */
export async function send(url: string, request?: RequestInit): Promise<Response> {
	try {
		return await fetch(url, request)
	} catch (error) {
		if (error instanceof Error && error.cause instanceof Error) {
			const { message, code } = error.cause as Error & { code?: string }
			error.message += `: ${message || code}`
		}
		throw error
	}
}
