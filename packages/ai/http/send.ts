import { Failure, reason, withDetail } from '#shared'

/** A temporary failure: the same request may succeed later. */
export class TemporaryError extends Failure {}

/** As `fetch`, but when no answer comes the error says why: "fetch failed" alone helps nobody. */
export async function send(url: string, request?: RequestInit): Promise<Response> {
	try {
		return await fetch(url, request)
	} catch (error) {
		const { message, cause = error } = error as Error
		const reason = cause instanceof Error && cause !== error ? wordsOf(cause) : ''
		throw new TemporaryError(message + (reason && `: ${reason}`), { cause })
	}
}

/** Waits until an answer has been read. If the connection breaks off, the error says so. */
export async function toItsEnd<Content>(reading: Promise<Content>): Promise<Content> {
	try {
		return await reading
	} catch (error) {
		throw new TemporaryError(withDetail(reason('brokenOff'), describeNetworkFailure(error)), { cause: error })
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

/** The error's message. An `AggregateError` for several attempts has none, so that of the first attempt is used. */
const wordsOf = (error: Error): string =>
	error.message ||
	(error instanceof AggregateError && error.errors[0]?.message) ||
	((error as NodeJS.ErrnoException).code ?? '')
