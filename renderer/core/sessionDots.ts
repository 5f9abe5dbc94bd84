import type { ProviderSessionStatus } from '#shared'

/** The colour that tells how an account's sign-in stands. */
export const SESSION_DOTS: Record<ProviderSessionStatus, string> = {
	logged_in: 'bg-success',
	logged_out: 'bg-destructive',
	unchecked: 'bg-muted-foreground',
	unused: 'bg-muted-foreground',
}
