/** Is the web account signed in, as far as it is known? */
export type SessionStatus = 'logged_in' | 'logged_out' | 'unchecked'

/** `unused` until it has made something: sites give every visitor cookies. `unchecked` once its site takes no order. */
export type ProviderSessionStatus = SessionStatus | 'unused'

/** What sites make. Of each they give so much a day for free. */
export type SiteMedia = 'image' | 'video' | 'music'

/** What pages see of an account at a service's web site. Its cookies never leave the main process. */
export interface ProviderSessionView {
	/** The account's id. That of a provider's first account is the provider's own. */
	providerId: string
	status: ProviderSessionStatus
	/** Milliseconds since 1970, as all times here. */
	lastLoginAt?: number
	lastVerifiedAt?: number
	/** Its number at the provider, from 1. */
	account?: number
	/** The name that its user gave it. */
	label?: string
	disabled?: true
	/** What its free quota is used up for, and until when. */
	parked?: SiteMedia[]
	parkedUntil?: number
}

export const ACCOUNT_LABEL_MAX = 40

/** Where a sign-in is: it waits for what the account is making, its window is open, or who is signed in is being read. */
export type SignInState = 'waiting' | 'open' | 'closed'

export interface ProviderSessionsOverview {
	/** The vendor types that work through a web account. */
	loginTypes: string[]
	/** The first stored account of each provider. */
	sessions: Record<string, ProviderSessionView>
	/** All accounts of each provider, by their numbers. */
	accounts: Record<string, ProviderSessionView[]>
	/** The accounts that are being signed in. */
	signingIn: Record<string, SignInState>
}

export const providerIdOfAccount = (accountId: string): string => accountId.split('#', 1)[0]!
