export interface AccountUser {
	email: string
	name: string
	/** Milliseconds since the epoch. */
	createdAt?: number
}

export interface AuthState {
	signedIn: boolean
	user: AccountUser | null
	/** Somebody had signed in, but that lies in the system's keychain, which can't be opened. */
	isLocked?: boolean
}

export const SIGNED_OUT_STATE: AuthState = { signedIn: false, user: null }

/** A sign-in that waits for the person's word in the browser. */
export interface PendingSignIn {
	shortCode: string
	confirmUrl: string
	/** Milliseconds since the epoch. */
	startedAt: number
}

/** How long people have to approve a sign-in. */
export const SIGN_IN_TIMEOUT_MS = 600_000
