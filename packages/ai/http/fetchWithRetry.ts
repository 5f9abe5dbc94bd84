/*
 * Repeats a request a limited number of times while the vendor answers that it is busy, pausing
 * for as long as the `retry-after` header says or else for doubling delays. An error thrown by
 * `send` isn't caught here, so a request that got no answer isn't repeated.
 */
import { send } from './send'
import { isRetryableStatus } from './status'
import { withoutFalseBlame } from './webPage'

export const RETRY_DEFAULTS = { retries: 2, baseDelayMs: 800, maxDelayMs: 5000 }

export interface RetryOptions {
	retries?: number
	baseDelayMs?: number
	maxDelayMs?: number
	sleep?: (delayMs: number) => Promise<unknown>
}

export const sleepFor = (delayMs: number) => new Promise((resolve) => setTimeout(resolve, delayMs))

/** Sends again when the vendor is busy (429, 503), and gives its last answer whatever it was. */
export async function fetchWithRetry(url: string, request: RequestInit, options: RetryOptions = {}): Promise<Response> {
	const { retries, baseDelayMs, maxDelayMs, sleep } = { ...RETRY_DEFAULTS, sleep: sleepFor, ...options }
	let response = await send(url, request)
	for (let retry = 0; retry < retries && isRetryableStatus(response.status); retry++) {
		// `??` keeps a header's 0 as no wait. Without a usable header, the defaults give 800 ms,
		// then 1600 ms.
		const delayMs = parseRetryAfter(response.headers.get('retry-after')) ?? baseDelayMs * 2 ** retry
		await sleep(Math.min(maxDelayMs, delayMs))
		response = await send(url, request)
	}
	return await withoutFalseBlame(response)
}

/** Milliseconds to wait: the header holds seconds or a date. */
export function parseRetryAfter(value?: string | null): number | undefined {
	// `Number` turns blank text into 0, which would mean no wait instead of the caller's own
	// delay.
	if (!value?.trim()) return undefined
	const seconds = Number(value)
	if (Number.isFinite(seconds) && seconds >= 0) return Math.round(seconds * 1000)
	const date = Date.parse(value)
	return Number.isNaN(date) ? undefined : Math.max(0, date - Date.now())
}
