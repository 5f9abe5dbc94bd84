export interface AccountUser {
	email: string
	name: string
	/** Milliseconds since the epoch. */
	createdAt?: number
}

export interface AuthState {
	signedIn: boolean
	user: AccountUser | null
	/** The user has signed in before, but the sign-in is in the system's keychain, which can't be opened. */
	isLocked?: boolean
}

export const SIGNED_OUT_STATE: AuthState = { signedIn: false, user: null }

/** A sign-in that the user still has to approve in the browser. */
export interface PendingSignIn {
	shortCode: string
	confirmUrl: string
	/** Milliseconds since the epoch. */
	startedAt: number
}

/** How long the user has to approve a sign-in. */
export const SIGN_IN_TIMEOUT_MS = 600_000
