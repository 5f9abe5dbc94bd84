import { send } from './send'

/** A vendor's answer as a record; one that is no JSON counts as empty. */
export async function readJson<Answer extends object>(response: Response): Promise<Partial<Answer>> {
	const answer: unknown = await response.json().catch(() => undefined)
	return typeof answer === 'object' && answer !== null ? (answer as Partial<Answer>) : {}
}

/** What is typed as a text or a list is whatever the vendor sent: anything else counts as empty. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')
export const listOf = <Item>(value: Item[] | null | undefined): Item[] =>
	Array.isArray(value) ? value.filter((item) => item !== null && item !== undefined) : []

/** Most vendors explain a refusal so. */
export interface ErrorAnswer {
	error: { message?: string } | null
}

/** The vendor's own words, else ours. */
export const vendorError = ({ error }: Partial<ErrorAnswer>, otherwise: string): Error =>
	new Error(textOf(error?.message) || otherwise)

/** For vendors whose refusals have no fixed form: the status, and what the answer begins with. */
export async function httpError(what: string, response: Response): Promise<Error> {
	const text = (await response.text().catch(() => '')).trim().slice(0, 300)
	return new Error(`${what} HTTP ${response.status}${text && `: ${text}`}`)
}

/** Fetches a result by its address: without our credentials, unless they are in `request`. */
export async function downloadResult(url: string, failure: (status: number) => string, request?: RequestInit) {
	const response = await send(url, request)
	if (!response.ok) throw new Error(failure(response.status))
	return { bytes: new Uint8Array(await response.arrayBuffer()), contentType: response.headers.get('content-type') }
}

/** The reasons behind a request that got no answer: "fetch failed" alone helps nobody. */
export function describeNetworkFailure(error: unknown): string {
	if (!(error instanceof Error)) return String(error)
	const { cause } = error
	const deeper = cause instanceof Error && cause.cause instanceof Error ? ` → ${cause.cause.message}` : ''
	const detail = cause instanceof Error ? cause.message + deeper : cause === undefined ? '' : String(cause)
	return detail || error.message
}
