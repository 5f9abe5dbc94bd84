import {
	definedOnly,
	Failure,
	type ProviderSessionsOverview,
	type ProviderSessionView,
	reason,
	type SignInState,
} from '#shared'
import { desktop } from '../../../core/desktop'
import { protectSecret, unlockSecrets } from '../../../core/secrets'
import { broadcast } from '../../../ipc/push'
import { listProviders } from '../store'
import { accountIdFor, accountNumber, providerIdOfAccount } from './accountIds'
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
import { pageIsFree } from './pageTasks'
import { captureProviderCookies, providerProfile } from './profiles'
import { getSessionProvider, type SessionLoginSpec, sessionProviderTypes } from './registry'

const SIGN_IN_WINDOW = { width: 1120, height: 840 }

async function loginSpecOf(providerId: string): Promise<SessionLoginSpec> {
	const stored = (await listProviders()).find(({ id }) => id === providerId)
	// Nodes may still name one of the catalog that was removed since.
	const spec = getSessionProvider(stored?.type ?? providerId)?.login(stored?.apiHost)
	if (!spec) throw new Failure(reason('noLogin', { provider: providerId }))
	return spec
}

const signingIn = new Map<string, { state: SignInState; done: Promise<ProviderSessionView> }>()

/**
 * Shows the site in a window of the account's own browser, and takes over who is signed in there when it is closed.
 * An account's id opens that account, a provider's its first one.
 */
export async function openProviderLogin(id: string, { addAccount = false } = {}): Promise<ProviderSessionView> {
	const spec = await loginSpecOf(providerIdOfAccount(id))
	const accountId = addAccount ? await nextAccountId(id) : id
	const open = signingIn.get(accountId)
	if (open) return await open.done
	const done = signIn(accountId, spec).finally(() => {
		signingIn.delete(accountId)
		broadcast('provider:sessions-changed')
	})
	signingIn.set(accountId, { state: 'open', done })
	void followState(accountId)
	return await done
}

function setState(accountId: string, state: SignInState): void {
	const open = signingIn.get(accountId)
	if (open) open.state = state
	broadcast('provider:sessions-changed')
}

/** Tells pages whether the window waits for what the account is making. */
async function followState(accountId: string): Promise<void> {
	const free = pageIsFree(accountId)
	if (free) {
		setState(accountId, 'waiting')
		await free
	}
	setState(accountId, 'open')
}

/** When the app closes: whoever has signed in by then stays so. */
export async function endSignIns(): Promise<void> {
	const open = [...signingIn.values()].filter(({ state }) => state !== 'waiting')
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
		const known = await patchProviderSession(accountId, { status: 'unchecked', lastVerifiedAt: now })
		return known ? toSessionView(known) : { providerId: accountId, status: 'unchecked', lastVerifiedAt: now }
	}
	await unlockSecrets()
	const { blob: cookieHeaderEnc, encrypted } = protectSecret(cookieHeader)
	const record = (old?: ProviderSessionRecord): ProviderSessionRecord =>
		definedOnly({
			providerId: accountId,
			status: 'unchecked',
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

async function viewOf(accountId: string): Promise<ProviderSessionView> {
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

/** With all that the site has stored of it. */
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
	const states = [...signingIn].map(([accountId, { state }]) => [accountId, state])
	return { loginTypes: sessionProviderTypes(), sessions, accounts, signingIn: Object.fromEntries(states) }
}
