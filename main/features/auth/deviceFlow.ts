/*
 * Polls a web endpoint until a browser sign-in is approved, the code expires, time runs out or the
 * caller aborts. Each round checks the signal and the deadline, sends one request and then sleeps.
 * The loop's own failures are thrown as `DeviceFlowError`, whose `kind` tells the reason.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { SIGN_IN_TIMEOUT_MS } from '#shared'
import { type Authorization, parseAuthorization } from './account'

export const POLL_INTERVAL_MS = 2000
export const REQUEST_TIMEOUT_MS = 8000

type DeviceFlowErrorKind = 'ABORTED' | 'TIMEOUT' | 'EXPIRED' | 'BAD_RESPONSE'

const MESSAGES: Record<DeviceFlowErrorKind, string> = {
	ABORTED: 'Sign-in was cancelled',
	TIMEOUT: 'Sign-in timed out',
	EXPIRED: 'The sign-in code expired',
	BAD_RESPONSE: 'Malformed authorization response',
}

export class DeviceFlowError extends Error {
	override readonly name = 'DeviceFlowError'

	constructor(readonly kind: DeviceFlowErrorKind) {
		super(MESSAGES[kind])
	}
}

export interface PollOptions {
	code: string
	webBaseUrl: string
	signal: AbortSignal
	fetchImpl?: typeof fetch
	/** Rejects or resolves early when the signal is aborted. */
	sleep?: (ms: number, signal: AbortSignal) => Promise<unknown>
	pollIntervalMs?: number
	totalTimeoutMs?: number
	requestTimeoutMs?: number
}

/**
 * Swallows the rejection that an abort causes, so that the loop's next check reports `ABORTED` and
 * no `AbortError` escapes.
 */
const sleepUnlessAborted = (ms: number, signal: AbortSignal) => delay(ms, undefined, { signal }).catch(() => {})

/** Asks the web service again and again whether the user has approved the code in the browser. */
export async function pollDeviceAuthorization({
	code,
	webBaseUrl,
	signal,
	fetchImpl = fetch,
	sleep = sleepUnlessAborted,
	pollIntervalMs = POLL_INTERVAL_MS,
	totalTimeoutMs = SIGN_IN_TIMEOUT_MS,
	requestTimeoutMs = REQUEST_TIMEOUT_MS,
}: PollOptions): Promise<Authorization> {
	const deadline = Date.now() + totalTimeoutMs
	const url = `${webBaseUrl}/api/desktop/poll?code=${encodeURIComponent(code)}`
	while (true) {
		if (signal.aborted) throw new DeviceFlowError('ABORTED')
		if (Date.now() >= deadline) throw new DeviceFlowError('TIMEOUT')
		try {
			const response = await fetchImpl(url, {
				signal: AbortSignal.any([signal, AbortSignal.timeout(requestTimeoutMs)]),
			})
			// Only 410 ends the polling here. Other failed statuses, such as 500, fall through to
			// the wait and are tried again.
			if (response.status === 410) throw new DeviceFlowError('EXPIRED')
			if (response.ok) {
				const answer: unknown = await response.json()
				if ((answer as { status?: unknown } | null)?.status !== 'pending') {
					const authorization = parseAuthorization(answer)
					if (!authorization) throw new DeviceFlowError('BAD_RESPONSE')
					return authorization
				}
			}
		} catch (error) {
			// All other errors are ignored, because the next request may succeed.
			if (error instanceof DeviceFlowError) throw error
		}
		// Keeps the sleep within the deadline: with 500 ms left and an interval of 2000 ms it
		// waits 500 ms, and the next round times out.
		const waitMs = Math.min(pollIntervalMs, deadline - Date.now())
		if (waitMs > 0) await sleep(waitMs, signal)
	}
}
