import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import type { ProviderEntry } from '../catalog'
import { findProvider, saveProvider } from './providerList'

/** By provider, the accounts that it works through, and by account, how far it is being signed in. */
export const useWebAccounts = () => useAnswer(queryOf(ipcClient.providers.session.overview)).data

/** The provider's accounts; also, if one of them is being signed in, how far that is. */
export function useAccountsOf({ id }: ProviderEntry) {
	const { accounts = {}, signingIn = {} } = useWebAccounts() ?? {}
	const accountId = Object.keys(signingIn).find((accountId) => accountId.split('#', 1)[0] === id)
	return { accounts: accounts[id] ?? [], signInState: accountId && signingIn[accountId] }
}

/** Providers that people sign in to carry this in the place of a key. */
const KEY_OF_ACCOUNTS = 'cookie-session'

/** Opens the site in a window. Whoever signs in wants to use the provider. Ends when the window is closed. */
export async function signIn(providerId: string, account: { accountId?: string; addAccount?: boolean }): Promise<void> {
	const provider = findProvider(providerId)
	if (provider && !provider.hasKey) await saveProvider(provider, { apiKey: KEY_OF_ACCOUNTS, enabled: true })
	const { accountId = providerId, addAccount } = account
	await ipcClient.providers.session.open.invoke({ providerId: accountId, addAccount })
}
