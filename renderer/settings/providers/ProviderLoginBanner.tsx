import { LogIn } from 'lucide-react'
import { useEffect, useState } from 'react'
import { errorText, type ProviderSessionView, providerIdOfAccount } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { siteName, translateReason, useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { useAccountsOf } from '../../frame/webAccounts'
import { Button } from '../../ui'

/** Asks people to sign in to a service whose account a generation has missed, until there is one. */
export function ProviderLoginBanner() {
	const { t, locale } = useLocale()
	/** Or the provider's id, for its first one. */
	const [accountId, setAccountId] = useState<string>()
	const [failure, setFailure] = useState<string>()
	const { signInState } = useAccountsOf(providerIdOfAccount(accountId ?? ''))

	useEffect(
		() =>
			onPush('provider:needs-login', ({ providerId }) => {
				if (!providerId) return
				setFailure(undefined)
				setAccountId(providerId)
			}),
		[],
	)

	useEffect(() => {
		if (!accountId) return
		let newest = 0
		const check = async () => {
			const own = ++newest
			const isSettled = await hasAccountOrIsGone(providerIdOfAccount(accountId)).catch(() => false)
			if (isSettled && own === newest) setAccountId(undefined)
		}
		const stops = [
			onPush('provider:sessions-changed', () => void check()),
			onPush('providers:changed', () => void check()),
		]
		return () => {
			newest = -1
			for (const stop of stops) stop()
		}
	}, [accountId])

	if (!accountId) return null
	const providerId = providerIdOfAccount(accountId)

	const signIn = async () => {
		setFailure(undefined)
		await ipcClient.providers.session.open
			.invoke({ providerId: accountId })
			.catch((error) => setFailure(errorText(error)))
	}

	const asked = signInState
		? t(`provider.session.signIn.${signInState}`)
		: t('provider.loginBanner.message', { provider: siteName(providerId, locale) })
	return (
		<div className="pointer-events-none fixed inset-x-0 top-12 z-30 flex justify-center px-4">
			<div
				role="status"
				className="surface-floating pointer-events-auto flex items-center gap-2 rounded-xl py-2 pr-2 pl-3.5"
			>
				{failure ? translateReason(failure, locale) : asked}
				<Button
					look="primary"
					size="sm"
					busy={signInState !== undefined}
					onClick={() => void signIn()}
					className="ml-1.5"
				>
					{!signInState && <LogIn aria-hidden />} {t('provider.loginBanner.login')}
				</Button>
				<Button look="quiet" size="sm" onClick={() => setAccountId(undefined)} className="text-muted-foreground">
					{t('provider.loginBanner.dismiss')}
				</Button>
			</div>
		</div>
	)
}

/** One whose site has taken no order doesn't count, nor one that can't be asked now. */
const mayServe = ({ status, disabled, parkedUntil }: ProviderSessionView): boolean =>
	(status === 'unused' || status === 'logged_in') && !disabled && !parkedUntil

async function hasAccountOrIsGone(providerId: string): Promise<boolean> {
	const [stored, { accounts }] = await Promise.all([
		ipcClient.providers.list.invoke(),
		ipcClient.providers.session.overview.invoke(),
	])
	return !stored.some(({ id }) => id === providerId) || (accounts[providerId] ?? []).some(mayServe)
}
