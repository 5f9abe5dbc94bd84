/** Whether a web account is signed in, as far as that is known. */
export type SessionStatus = 'logged_in' | 'logged_out' | 'unchecked'

/**
 * An `unused` account has made nothing since its sign-in. It may still be signed out, because sites give every visitor
 * cookies. An account is `unchecked` after the app has failed to send an order on its site, or to see there how far an
 * order is.
 */
export type ProviderSessionStatus = SessionStatus | 'unused'

/** What the services' web sites can make. Each kind has its own free quota a day. */
export type SiteMedia = 'image' | 'video' | 'music'

/** What pages see of an account at a service's web site. They never get its cookies. */
export interface ProviderSessionView {
	/** The account's id. A provider's first account has the same id as the provider. */
	providerId: string
	status: ProviderSessionStatus
	/** Milliseconds since 1970, as all times here. */
	lastLoginAt?: number
	lastVerifiedAt?: number
	/** The account's number among those of its provider, from 1. */
	account?: number
	/** The name that its user gave it. */
	label?: string
	disabled?: true
	/** The kinds of media for which the free quota is used up, until `parkedUntil`. */
	parked?: SiteMedia[]
	parkedUntil?: number
}

export const ACCOUNT_LABEL_MAX = 40

/**
 * How far a sign-in is. `waiting`: the account is still making something. `open`: the site's window is open. `closed`:
 * the user has closed the window, and the app reads whether the account is signed in.
 */
export type SignInState = 'waiting' | 'open' | 'closed'

export interface ProviderSessionsOverview {
	/** The vendor types that work through a web account. */
	loginTypes: string[]
	/** The first stored account of each provider. */
	sessions: Record<string, ProviderSessionView>
	/** All accounts of each provider, sorted by number. */
	accounts: Record<string, ProviderSessionView[]>
	/** The sign-ins that are under way, by account id. */
	signingIn: Record<string, SignInState>
}

export const providerIdOfAccount = (accountId: string): string => accountId.split('#', 1)[0]!
