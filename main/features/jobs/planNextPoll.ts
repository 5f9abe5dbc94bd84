import type { PollResult } from '#ai'
import { isOutage, reasonText } from '#shared'

/** The wait before the next poll, by the number of polls made; the last one holds for all further ones. */
export const POLL_DELAYS_MS = [10_000, 15_000, 20_000, 25_000, 30_000] as const
export const JOB_TIMEOUT_MS = 20 * 60_000
/**
 * A job only times out after this many polls, nearly as many as fit into `JOB_TIMEOUT_MS`. The time alone could pass at
 * once, when the computer sleeps or its clock is set.
 */
const MIN_POLLS = 40
const MAX_POLLS = 120
const MAX_TRANSIENT_ERRORS = 3

export const pollDelayMs = (pollCount: number): number =>
	POLL_DELAYS_MS[Math.min(pollCount, POLL_DELAYS_MS.length - 1)] as number

export interface PollObservation extends Pick<PollResult, 'status' | 'message'> {
	/** How many polls were made, including this one. `consecutiveTransient` includes it too. */
	pollCount: number
	elapsedMs: number
	consecutiveTransient: number
}

export type PollDecision =
	{ kind: 'complete' } | { kind: 'fail'; reason: string } | { kind: 'requeue'; delayMs: number }

/** Decides what follows a poll. A result is accepted however late it comes. */
export function planNextPoll(poll: PollObservation): PollDecision {
	const { status, message, pollCount, elapsedMs, consecutiveTransient } = poll
	const fail = (reason: string): PollDecision => ({ kind: 'fail', reason })
	if (status === 'succeeded') return { kind: 'complete' }
	if (status === 'failed') return fail(message || reasonText('vendorFailed'))
	// During an outage of the network or the vendor the order isn't lost, so the job gets more tries.
	const most = isOutage(message) ? MIN_POLLS : MAX_TRANSIENT_ERRORS
	if (status === 'transient_error' && consecutiveTransient >= most) {
		return fail(message || reasonText('vendorUnreachable', { count: most }))
	}
	// Polls that fail don't time out the job, because a computer that wakes up has no network at first.
	const isLate = elapsedMs >= JOB_TIMEOUT_MS && pollCount >= MIN_POLLS && status !== 'transient_error'
	if (isLate) return fail(reasonText('timedOut', { minutes: JOB_TIMEOUT_MS / 60_000 }))
	if (pollCount >= MAX_POLLS) return fail(reasonText('tooManyPolls', { count: MAX_POLLS }))
	return { kind: 'requeue', delayMs: pollDelayMs(pollCount) }
}
