/**
 * Describes the account state and a pending browser sign-in, with checks that narrow unknown
 * values to these shapes. The checks look at field types and do not test whether a pending code
 * has run out; `minutesLeft` works that out from `startedAt` and the window.
 */
export interface AuthUser {
	email: string
	name: string
}

export interface AuthState {
	signedIn: boolean
	user: AuthUser | null
}

/** A sign-in that waits for the person's word in the browser. */
export interface PendingSignIn {
	shortCode: string
	confirmUrl: string
	/** Milliseconds since the epoch. */
	startedAt: number
}

export const SIGNED_OUT_STATE: AuthState = { signedIn: false, user: null }

/** How long a device code lives. */
export const SIGN_IN_WINDOW_MS = 600_000

/**
 * A null user is accepted only when `signedIn` is false; a missing user fails, because its email
 * is then not a string.
 */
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

/**
 * The optional chaining lets null or undefined be passed in, since a rejection can carry any
 * value.
 */
export const isCancelledError = (error: unknown): boolean =>
	(error as { code?: unknown } | null | undefined)?.code === 'CANCELLED'

/**
 * Rounds up, so 90 seconds after the start 8.5 minutes show as 9. Once the window has passed the
 * result stays at 0.
 */
export const minutesLeft = ({ startedAt }: PendingSignIn, now = Date.now()): number =>
	Math.max(0, Math.ceil((startedAt + SIGN_IN_WINDOW_MS - now) / 60_000))
