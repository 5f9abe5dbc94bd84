import type { SessionStatus } from '../generation/providerAccounts'

/** The app's own plugin, which fills in the platforms' upload pages. */
export const PUBLISH_PLUGIN_ID = 'vellora.publish-adapters'

export const PUBLISH_PLATFORMS = ['douyin', 'bilibili', 'rednote'] as const
export type PublishPlatform = (typeof PUBLISH_PLATFORMS)[number]

/** `video` is a post with one film, `dynamic` a post with pictures. */
export type PublishKind = 'video' | 'dynamic'

/** The user's account at one of the platforms. */
export interface PublishAccount {
	id: string
	platform: PublishPlatform
	/** The name that its user gave it. */
	label: string
	tags: string[]
	status: SessionStatus
	/** The account's sign-in window is open. Posts of this account wait until the user has closed it. */
	isSigningIn?: boolean
	/** From the last check that found the account signed in. */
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

/**
 * Identifies the person at the platform, because several accounts may be signed in as the same person. `undefined` if
 * that isn't known yet.
 */
export const publishPersonOf = (profile: PublishProfile | undefined): string | undefined =>
	profile?.accountId ? `${profile.platform} ${profile.accountId}` : undefined

/** A tag that the user has given to accounts. */
export interface PublishTag {
	name: string
	color: string
	/** The colour of a text on `color`. */
	onColor: string
	/** The user hasn't chosen the colour, so the app has. */
	auto: boolean
	description?: string
}

/** An adapter, as pages see it. The `key` is a text such as "douyin:video". */
export interface PublishAdapterEntry {
	key: string
	platform: PublishPlatform
	kind: PublishKind
	homeUrl: string
	hasLoginCheck: boolean
}

/** Fills in the upload page of a platform. Adapters come with the publishing plugin. */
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
	/** The topics of the post at the platform, not the tags of accounts. */
	tags?: string[]
}

export type PublishData =
	| ({ kind: 'video'; video: PublishMedia; cover?: PublishMedia; autoCover?: boolean } & PublishTexts)
	| ({ kind: 'dynamic'; images: PublishMedia[] } & PublishTexts)

export interface PublishRequest {
	/** Chosen by the caller, which has to know it before anything is posted. An id that exists already is refused. */
	jobId: string
	nodeId?: string
	/**
	 * `person` identifies the account's owner, as `publishPersonOf` returns it. It is kept in the job's record, because
	 * the account may be removed later.
	 */
	targets: { accountId: string; adapterKey: string; person?: string }[]
	data: PublishData
	adapters?: Record<string, PublishAdapter>
	/**
	 * Persons, as `publishPersonOf` names them, who have this post already. An account that turns out to belong to one of
	 * them gets no post.
	 */
	postedTo?: string[]
}

export interface PublishOutcome {
	ok: boolean
	/** `unknown`: it may have been posted, and only the platform knows. */
	status?: 'ok' | 'failed' | 'unknown'
	error?: string
}

/** The outcomes by account id. */
export type PublishOutcomes = Record<string, PublishOutcome>

/** The `result` of a publishing job that is still running or was interrupted. */
export interface PublishProgress {
	accounts: PublishOutcomes
	/** The account that is posting now. While `signingIn` is set, it waits for the user to sign in. */
	current?: {
		accountId: string
		signingIn?: true
		/** After the click the site asks the user something in the account's window, such as to prove their identity. */
		asked?: true
	}
}

/** The outcomes in the `result` of a publishing job, whether it has ended or not. */
export const publishOutcomesOf = (result: object = {}): PublishOutcomes =>
	'accounts' in result ? (result as PublishProgress).accounts : (result as PublishOutcomes)

export type PublishEvent =
	| { type: 'run:start'; runId: string; jobId: string; accountIds: string[] }
	| { type: 'account:start'; runId: string; accountId: string; label: string }
	| { type: 'account:done'; runId: string; accountId: string; label: string; ok: boolean; error?: string }
	| { type: 'run:done'; runId: string; jobId: string; ok: boolean }
	| { type: 'account:verified'; accountId: string; status: SessionStatus; profile?: PublishProfile; error?: string }
	/** Something about the accounts or their tags has changed. */
	| { type: 'accounts:changed' }
