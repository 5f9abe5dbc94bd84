import { recordOf } from '#ai'
import {
	definedOnly,
	Failure,
	type ProviderSessionsOverview,
	type ProviderSessionView,
	providerIdOfAccount,
	reason,
	type SignInState,
} from '#shared'
import { desktop } from '../../../core/desktop'
import { protectSecret, unlockSecrets } from '../../../core/secrets'
import { notifyProvidersChanged } from '../../../ipc/push'
import { listProviders, upsertProvider } from '../store'
import { accountIdFor, accountNumber } from './accountIds'
import {
	accountsOf,
	deleteProviderSession,
	findProviderSession,
	listProviderSessionViews,
	type ProviderSessionRecord,
	patchProviderSession,
	putProviderSession,
	shortLabel,
	toSessionView,
} from './accountStore'
import { clearQuotaMark } from './accounts'
import { untilPageIsFree } from './pageTasks'
import { captureProviderCookies, providerProfile } from './profiles'
import { getSessionProvider, type SessionLoginSpec, sessionProviderTypes } from './registry'
import { setSignIn, signIns } from './signIns'

const SIGN_IN_WINDOW = { width: 1120, height: 840 }

/** Stored in place of a key for providers that work through an account. */
const KEY_OF_ACCOUNTS = 'cookie-session'

/** The provider's sign-in page. Also sets up a missing provider, because a user who signs in wants to use it. */
async function prepareLogin(providerId: string): Promise<SessionLoginSpec> {
	const stored = (await listProviders()).find(({ id }) => id === providerId)
	// The id of a provider that isn't stored is taken for its vendor type.
	const type = stored?.type ?? providerId
	const spec = getSessionProvider(type)?.login(stored?.apiHost)
	if (!spec) throw new Failure(reason('noLogin', { provider: providerId }))
	if (!stored?.hasKey) {
		const { name } = stored ?? recordOf(type)
		const change = { id: providerId, type, name, apiKey: KEY_OF_ACCOUNTS, enabled: true }
		await notifyProvidersChanged(upsertProvider(change))
	}
	return spec
}

/**
 * Shows the site in a window of the account's own browser. When the user closes it, the sign-in is stored. `id` is an
 * account's id, or a provider's id for its first account.
 */
export async function openProviderLogin(id: string, { addAccount = false } = {}): Promise<ProviderSessionView> {
	const spec = await prepareLogin(providerIdOfAccount(id))
	const accountId = addAccount ? await nextAccountId(id) : id
	const open = signIns.get(accountId)
	if (open) return await open.done
	const free = untilPageIsFree(accountId)
	const done = signIn(accountId, spec).finally(() => setSignIn(accountId))
	setSignIn(accountId, { state: free ? 'waiting' : 'open', done })
	void free?.then(() => setState(accountId, 'open'))
	return await done
}

function setState(accountId: string, state: SignInState): void {
	const open = signIns.get(accountId)
	if (open) setSignIn(accountId, { ...open, state })
}

/** Closes the sign-in windows when the app ends, and waits until the sign-ins made so far are stored. */
export async function endSignIns(): Promise<void> {
	const open = [...signIns.values()].filter(({ state }) => state !== 'waiting')
	desktop().profiles.closeSignInWindows()
	await Promise.allSettled(open.map(({ done }) => done))
}

async function nextAccountId(providerId: string): Promise<string> {
	const numbers = (await accountsOf(providerId)).map((account) => accountNumber(account.providerId))
	return accountIdFor(providerId, Math.max(0, ...numbers))
}

async function signIn(accountId: string, { loginUrl, cookieDomains }: SessionLoginSpec): Promise<ProviderSessionView> {
	await providerProfile(accountId).signIn(loginUrl, SIGN_IN_WINDOW)
	setState(accountId, 'closed')
	const { cookieHeader, userAgent } = await captureProviderCookies(accountId, cookieDomains)
	const now = Date.now()
	if (!cookieHeader) {
		const nobody = { status: 'logged_out', lastVerifiedAt: now } as const
		const known = await patchProviderSession(accountId, { ...nobody, cookieHeaderEnc: undefined })
		return known ? toSessionView(known) : { providerId: accountId, ...nobody }
	}
	await unlockSecrets()
	const { blob: cookieHeaderEnc, encrypted } = protectSecret(cookieHeader)
	const record = (old?: ProviderSessionRecord): ProviderSessionRecord =>
		definedOnly({
			providerId: accountId,
			// Sites set cookies even if the user only looks at them, so only an order can show whether the user is signed in.
			status: old?.status === 'logged_in' ? old.status : 'unused',
			cookieHeaderEnc,
			encrypted,
			userAgent,
			lastLoginAt: now,
			lastVerifiedAt: now,
			label: old?.label,
			disabled: old?.disabled,
			quotaExhaustedAt: old?.quotaExhaustedAt,
		})
	await putProviderSession(record, accountId)
	return await viewOf(accountId)
}

/** The account's state as it is stored. The site isn't asked. */
export async function viewOf(accountId: string): Promise<ProviderSessionView> {
	const record = await findProviderSession(accountId)
	if (!record) throw new Failure(reason('accountGone', { account: accountId }))
	return toSessionView(record)
}

export async function updateProviderAccount(
	accountId: string,
	{ label, disabled }: { label?: string; disabled?: boolean },
): Promise<ProviderSessionView> {
	await patchProviderSession(accountId, {
		...(label !== undefined && { label: shortLabel(label) }),
		...(disabled !== undefined && { disabled: disabled || undefined }),
	})
	return await viewOf(accountId)
}

export async function clearProviderQuota(accountId: string): Promise<ProviderSessionView> {
	await clearQuotaMark(accountId)
	return await viewOf(accountId)
}

/** Removes the account, and all that the site has stored in its browser. */
export async function removeProviderAccount(accountId: string): Promise<void> {
	await providerProfile(accountId).clear()
	await deleteProviderSession(accountId)
}

export async function logoutProvider(providerId: string): Promise<void> {
	for (const account of await accountsOf(providerId)) await removeProviderAccount(account.providerId)
}

export async function providerSessionsOverview(): Promise<ProviderSessionsOverview> {
	const sessions: ProviderSessionsOverview['sessions'] = {}
	const accounts: ProviderSessionsOverview['accounts'] = {}
	for (const view of await listProviderSessionViews()) {
		const providerId = providerIdOfAccount(view.providerId)
		sessions[providerId] ??= view
		accounts[providerId] = [...(accounts[providerId] ?? []), view].sort((a, b) => (a.account ?? 1) - (b.account ?? 1))
	}
	const states = [...signIns].map(([accountId, { state }]) => [accountId, state])
	return { loginTypes: sessionProviderTypes(), sessions, accounts, signingIn: Object.fromEntries(states) }
}
