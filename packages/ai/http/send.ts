import { Failure, reason, withDetail } from '#shared'

/** No proper answer came this time: the same question may find one later. */
export class PassingError extends Failure {}

/** As `fetch`, but when no answer comes the error says why: "fetch failed" alone helps nobody. */
export async function send(url: string, request?: RequestInit): Promise<Response> {
	try {
		return await fetch(url, request)
	} catch (error) {
		const { message, cause = error } = error as Error
		const reason = cause instanceof Error && cause !== error ? wordsOf(cause) : ''
		throw new PassingError(message + (reason && `: ${reason}`), { cause })
	}
}

/** Reads an answer to its end; one that breaks off says so. */
export async function toItsEnd<Content>(reading: Promise<Content>): Promise<Content> {
	try {
		return await reading
	} catch (error) {
		throw new PassingError(withDetail(reason('brokenOff'), describeNetworkFailure(error)), { cause: error })
	}
}

/** The reasons behind a request that got no answer: "fetch failed" alone helps nobody. */
export function describeNetworkFailure(error: unknown): string {
	if (!(error instanceof Error)) return String(error)
	const { cause } = error
	const deeper = cause instanceof Error && cause.cause instanceof Error ? ` → ${cause.cause.message}` : ''
	const detail = cause instanceof Error ? wordsOf(cause) + deeper : cause === undefined ? '' : String(cause)
	return detail || wordsOf(error)
}

/** One that stands for several tries has no words of its own. */
const wordsOf = (error: Error): string =>
	error.message ||
	(error instanceof AggregateError && error.errors[0]?.message) ||
	((error as NodeJS.ErrnoException).code ?? '')
