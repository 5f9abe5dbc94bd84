import type { SessionStatus } from '../generation/providerAccounts'

export const PUBLISH_PLATFORMS = ['douyin', 'bilibili', 'rednote'] as const
export type PublishPlatform = (typeof PUBLISH_PLATFORMS)[number]

/** One film, or a post of pictures. */
export type PublishKind = 'video' | 'dynamic'

/** An account at one of the platforms, by which people publish. Its cookies never leave the main process. */
export interface PublishAccount {
	id: string
	platform: PublishPlatform
	/** The name that its user gave it. */
	label: string
	tags: string[]
	status: SessionStatus
	/** A window for that is open; the account can do nothing else until people close it. */
	isSigningIn?: boolean
	/** Of the last check that found it signed in. */
	profile?: PublishProfile
	/** Milliseconds since 1970. */
	lastVerifiedAt?: number
	/** ISO 8601 */
	createdAt: string
	updatedAt: string
}

/** What a platform says of the account. */
export interface PublishProfile {
	platform: PublishPlatform
	/** The platform's own id: a number at Bilibili, maybe empty elsewhere. */
	accountId: string | number
	username: string
	profileUrl: string
	avatarUrl?: string
}

/** The person at the platform. Several accounts may be signed in as the same one. `undefined` while that is not known. */
export const publishPersonOf = (profile: PublishProfile | undefined): string | undefined =>
	profile?.accountId ? `${profile.platform} ${profile.accountId}` : undefined

/** A tag of accounts, as it is drawn. */
export interface PublishTag {
	name: string
	color: string
	/** Of a text on that colour. */
	onColor: string
	/** Nobody has chosen the colour. */
	auto: boolean
	description?: string
}

/** Keys are such as "douyin:video". */
export interface PublishAdapterEntry {
	key: string
	platform: PublishPlatform
	kind: PublishKind
	homeUrl: string
	hasLoginCheck: boolean
}

/** How something gets onto a platform. The publishing plugin brings these. */
export interface PublishAdapter {
	platform: string
	kind: PublishKind
	homeUrl: string
	injectUrl: string
	/** The function that fills in the platform's upload page. */
	fnSource: string
	loginCheckSource?: string
	loginCheckUrl?: string
}

export interface PublishMedia {
	name: string
	url: string
	/** Its MIME type. */
	type?: string
	size?: number
}

interface PublishTexts {
	title: string
	content: string
	/** Topics at the platforms, none of the accounts' tags. */
	tags?: string[]
}

export type PublishData =
	| ({ kind: 'video'; video: PublishMedia; cover?: PublishMedia; autoCover?: boolean } & PublishTexts)
	| ({ kind: 'dynamic'; images: PublishMedia[] } & PublishTexts)

export interface PublishRequest {
	/** Made by who must know it before anything is posted; a known one is refused. */
	jobId: string
	nodeId?: string
	targets: { accountId: string; adapterKey: string }[]
	data: PublishData
	adapters?: Record<string, PublishAdapter>
	/**
	 * Persons, as `publishPersonOf` names them, that have this post already. An account that signs in for the first time
	 * during the run gets no post if it turns out to be one of them.
	 */
	postedTo?: string[]
}

export interface PublishOutcome {
	ok: boolean
	/** `unknown`: it may have been posted, and only the platform knows. */
	status?: 'ok' | 'failed' | 'unknown'
	error?: string
}

/** By account. */
export type PublishOutcomes = Record<string, PublishOutcome>

/** The result of a run's job while the run goes on, and of one that was cut off. */
export interface PublishProgress {
	accounts: PublishOutcomes
	/** The account whose turn it is. While people sign it in, it waits. */
	current?: {
		accountId: string
		signingIn?: true
		/** After the click the site shows a question in the account's window, such as a check of who one is. */
		asked?: true
	}
}

/** How a run's job has gone, or goes, for each account. */
export const publishOutcomesOf = (result: object = {}): PublishOutcomes =>
	'accounts' in result ? (result as PublishProgress).accounts : (result as PublishOutcomes)

export type PublishEvent =
	| { type: 'run:start'; runId: string; jobId: string; accountIds: string[] }
	| { type: 'account:start'; runId: string; accountId: string; label: string }
	| { type: 'account:done'; runId: string; accountId: string; label: string; ok: boolean; error?: string }
	| { type: 'run:done'; runId: string; jobId: string; ok: boolean }
	| { type: 'account:verified'; accountId: string; status: SessionStatus; profile?: PublishProfile; error?: string }
	/** Accounts were added, changed or removed, or their tags look different. */
	| { type: 'accounts:changed' }
