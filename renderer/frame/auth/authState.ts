import { type AuthState, type PendingSignIn, SIGN_IN_TIMEOUT_MS } from '#shared'

export function isAuthState(value: unknown): value is AuthState {
	const state = value as Partial<AuthState> | null | undefined
	if (typeof state?.signedIn !== 'boolean') return false
	if (state.user === null) return !state.signedIn
	return typeof state.user?.email === 'string' && typeof state.user.name === 'string'
}

export function isPendingSignIn(value: unknown): value is PendingSignIn {
	const pending = value as Partial<PendingSignIn> | null | undefined
	return (
		typeof pending?.shortCode === 'string' &&
		typeof pending.confirmUrl === 'string' &&
		typeof pending.startedAt === 'number'
	)
}

export const isCancelledError = (error: unknown): boolean =>
	(error as { code?: unknown } | null | undefined)?.code === 'CANCELLED'

export const minutesLeft = ({ startedAt }: PendingSignIn, now = Date.now()): number =>
	Math.max(0, Math.ceil((startedAt + SIGN_IN_TIMEOUT_MS - now) / 60_000))
