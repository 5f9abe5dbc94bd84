/*
 * Recognises a cancelled sign-in by its error code, and counts the minutes left for one under way.
 */
import { type PendingSignIn, SIGN_IN_TIMEOUT_MS } from '#shared'

export const isCancelledError = (error: unknown): boolean =>
	(error as { code?: unknown } | null | undefined)?.code === 'CANCELLED'

/**
 * Rounds up: 61 seconds left give 2, and 0 means the time is over.
 */
export const minutesLeft = ({ startedAt }: PendingSignIn, now = Date.now()): number =>
	Math.max(0, Math.ceil((startedAt + SIGN_IN_TIMEOUT_MS - now) / 60_000))
