import { useEffect } from 'react'
import { create } from 'zustand'
import type { ProviderSessionsOverview, ProviderSessionView } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { onPush } from '../../core/pageBridge'
import type { ProviderEntry } from '../catalog'
import { findProvider, saveProvider } from './providerList'

const NONE: ProviderSessionView[] = []
const useOverview = create<Pick<ProviderSessionsOverview, 'accounts' | 'signingIn'>>(() => ({
	accounts: {},
	signingIn: {},
}))

/** Keeps what is known of the accounts up to date while a panel shows them. */
export function useWebAccounts(): void {
	useEffect(() => {
		void loadAccounts()
		return onPush('provider:sessions-changed', () => void loadAccounts())
	}, [])
}

let lastLoad = 0

async function loadAccounts(): Promise<void> {
	const load = ++lastLoad
	const overview = await ipcClient.providers.session.overview.invoke().catch(() => ({ accounts: {}, signingIn: {} }))
	if (load === lastLoad) useOverview.setState(overview)
}

export const useAccountsOf = ({ id }: ProviderEntry): ProviderSessionView[] =>
	useOverview(({ accounts }) => accounts[id] ?? NONE)

/** Whether one of the provider's accounts is being signed in, and how far that is. */
export const useSignInState = ({ id }: ProviderEntry) =>
	useOverview(({ signingIn }) => {
		const accountId = Object.keys(signingIn).find((accountId) => accountId.split('#', 1)[0] === id)
		return accountId && signingIn[accountId]
	})

/** Providers that people sign in to carry this in the place of a key. */
const KEY_OF_ACCOUNTS = 'cookie-session'

/** Opens the site in a window. Whoever signs in wants to use the provider. Ends when the window is closed. */
export async function signIn(providerId: string, account: { accountId?: string; addAccount?: boolean }): Promise<void> {
	const provider = findProvider(providerId)
	if (provider && !provider.hasKey) await saveProvider(provider, { apiKey: KEY_OF_ACCOUNTS, enabled: true })
	const { accountId = providerId, addAccount } = account
	await ipcClient.providers.session.open.invoke({ providerId: accountId, addAccount })
}
