import type { SessionStatus } from '#shared'

/** The colour that tells how an account's sign-in stands. */
export const SESSION_DOTS: Record<SessionStatus, string> = {
	logged_in: 'bg-success',
	logged_out: 'bg-destructive',
	unchecked: 'bg-muted-foreground',
}
