import { providerIdOfAccount } from '#shared'
import { queryOf, useAnswer } from '../core/answers'
import { ipcClient } from '../core/ipcClient'

/** The web-site accounts of each provider, and the state of each sign-in under way by account id. */
export const useWebAccounts = () => useAnswer(queryOf(ipcClient.providers.session.overview)).data

/** The provider's accounts; also, if one of them is being signed in, how far that is. */
export function useAccountsOf(providerId: string) {
	const { accounts = {}, signingIn = {} } = useWebAccounts() ?? {}
	const accountId = Object.keys(signingIn).find((accountId) => providerIdOfAccount(accountId) === providerId)
	return { accounts: accounts[providerId] ?? [], signInState: accountId && signingIn[accountId] }
}
