import {
	definedOnly,
	errorText,
	type PublishAccount,
	type PublishAdapter,
	type PublishPlatform,
	type PublishProfile,
	publishPersonOf,
	type Reason,
	reason,
	sentenceOf,
} from '#shared'
import { IpcError } from '../../core/errors'
import { addPublishAccount, getPublishAccount, listPublishAccounts, updatePublishAccount } from './accounts'
import { builtinAdapterOf } from './adapters'
import { emitPublishEvent } from './events'
import type { PartitionFetch } from './loginChecks'
import { PUBLISH_WINDOW, publishProfile } from './windows'

export interface LoginState {
	status: 'unchecked' | 'logged_in' | 'logged_out'
	/** The person who is signed in. If this isn't the account's owner, the account counts as signed out. */
	profile?: PublishProfile
	/** Why the platform could not be asked. The status may be outdated then. */
	error?: string
}

/** Short, because posts wait for the check. */
const CHECK_TIMEOUT_MS = 30_000

const partitionFetch =
	(accountId: string, loginCheckUrl: string): PartitionFetch =>
	(url, { method = 'GET', headers } = {}) =>
		publishProfile(accountId).fetch(url, {
			method,
			headers: { Referer: loginCheckUrl, ...headers },
			signal: AbortSignal.timeout(CHECK_TIMEOUT_MS),
		})

export const accountNotFound = (accountId: string): IpcError =>
	new IpcError('NOT_FOUND', reason('noSuchPublishAccount', { id: accountId }))

/** Returns a reason if the person who is signed in isn't the account's owner, who signed in there first. */
export function whyOtherPerson(account: PublishAccount, profile: PublishProfile | undefined): Reason | undefined {
	const [owner, person] = [publishPersonOf(account.profile), publishPersonOf(profile)]
	if (!owner || !person || owner === person) return undefined
	return reason('publishOtherPerson', { person: profile!.username, owner: account.profile!.username })
}

/** Asks the platform whether the account is signed in, and keeps the answer. */
export async function verifyPublishLogin(accountId: string): Promise<LoginState> {
	const account = await getPublishAccount(accountId)
	if (!account) throw accountNotFound(accountId)
	const adapter = builtinAdapterOf(account.platform)
	if (!adapter) {
		await updatePublishAccount(accountId, { status: 'unchecked' })
		return { status: 'unchecked' }
	}
	const state = await adapter.loginCheck(partitionFetch(accountId, adapter.loginCheckUrl)).then(
		(profile): LoginState => (profile ? { status: 'logged_in', profile } : { status: 'logged_out' }),
		(error): LoginState => ({ status: account.status, error: errorText(error) }),
	)
	const lastVerifiedAt = Date.now()
	const other = whyOtherPerson(account, state.profile)
	if (other) {
		await updatePublishAccount(accountId, { status: 'logged_out', lastVerifiedAt })
		emitPublishEvent({ type: 'account:verified', accountId, status: 'logged_out', error: sentenceOf(other) })
		return { status: 'logged_out', profile: state.profile }
	}
	const { status, profile, error } = state
	await updatePublishAccount(accountId, error ? { lastVerifiedAt } : { status, profile, lastVerifiedAt })
	emitPublishEvent(definedOnly({ type: 'account:verified', accountId, ...state }))
	return state
}

/**
 * Returns why the account gets no post now (`why`), or as which person it posts. `postedTo` has the persons who already
 * have the post, each with the account by which this run has posted.
 */
export async function checkPerson(
	account: PublishAccount,
	postedTo: ReadonlyMap<string, string>,
	verifyLogin: typeof verifyPublishLogin,
): Promise<{ why?: Reason; person?: string }> {
	// The account may have been removed while the run waited for its sign-in.
	if (!(await getPublishAccount(account.id))) return { why: reason('publishAccountGone') }
	const { status, profile, error } = await verifyLogin(account.id)
	const other = whyOtherPerson(account, profile)
	if (other) return { why: other }
	const owner = publishPersonOf(account.profile)
	// The platform couldn't be asked since the last sign-in, so another person may be signed in.
	if (owner && error && status === 'unchecked') return { why: reason('publishLoginUnknown') }
	const person = owner ?? publishPersonOf(profile)
	const hasPost = person !== undefined && postedTo.has(person) && postedTo.get(person) !== account.id
	if (hasPost) return { why: reason('publishedToPerson', { person: (profile ?? account.profile!).username }) }
	return { person }
}

const signingIn = new Map<string, Promise<void>>()

/**
 * Resolves when the account's sign-in window was closed and the platform was asked. `undefined` without such a window.
 */
export const signInOf = (accountId: string): Promise<void> | undefined => signingIn.get(accountId)

/** All accounts, each with whether its sign-in window is open. */
export const viewPublishAccounts = async (): Promise<PublishAccount[]> =>
	(await listPublishAccounts()).map((account) => ({ ...account, isSigningIn: signingIn.has(account.id) }))

interface LoginRequest {
	platform: PublishPlatform
	label?: string
	tags?: string[]
	/** `undefined` adds a new account. */
	accountId?: string
	adapters?: Record<string, PublishAdapter>
}

/** Opens the platform in a window of the account's own browser, and returns at once. */
export async function openPublishLogin(request: LoginRequest): Promise<{ accountId: string }> {
	const { platform, label = platform, tags, adapters = {} } = request
	const accountId = request.accountId || (await addPublishAccount(platform, label, tags)).id
	const account = await getPublishAccount(accountId)
	if (!account) throw accountNotFound(accountId)
	const own = adapters[`${account.platform}:video`] ?? adapters[`${account.platform}:dynamic`]
	const homeUrl = own?.homeUrl ?? builtinAdapterOf(account.platform)?.homeUrl
	if (!homeUrl) throw new IpcError('VALIDATION_FAILED', `no adapter registered for platform ${account.platform}`)
	if (!signingIn.has(accountId)) {
		const signedIn = signIn(account, homeUrl).finally(() => {
			signingIn.delete(accountId)
			emitPublishEvent({ type: 'accounts:changed' })
		})
		signingIn.set(accountId, signedIn)
		emitPublishEvent({ type: 'accounts:changed' })
	}
	return { accountId }
}

async function signIn({ id: accountId, status }: PublishAccount, homeUrl: string): Promise<void> {
	try {
		await publishProfile(accountId).signIn(homeUrl, PUBLISH_WINDOW)
		// Another person may have signed in, so the account is `unchecked` until the platform was asked.
		await updatePublishAccount(accountId, { status: 'unchecked' })
		await verifyPublishLogin(accountId)
	} catch (error) {
		console.error('[publishing] sign-in:', errorText(error))
		// Sent as an event, because the call that opened the window has returned long ago.
		emitPublishEvent({ type: 'account:verified', accountId, status, error: errorText(error) })
	}
}

/** Resolves when the sign-in windows that are open now were closed. */
export const publishSignInsSettled = (): Promise<unknown> => Promise.all(signingIn.values())
