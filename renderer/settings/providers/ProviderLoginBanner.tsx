import { LogIn } from 'lucide-react'
import { useEffect, useState } from 'react'
import { errorText } from '#shared'
import { recordOf } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { Button } from '../../ui'

/** Asks people to sign in to a service whose account a generation has missed, until there is one. */
export function ProviderLoginBanner() {
	const { t, locale } = useLocale()
	const [providerId, setProviderId] = useState<string>()
	const [isSigningIn, setSigningIn] = useState(false)
	const [failure, setFailure] = useState<string>()

	useEffect(
		() =>
			onPush('provider:needs-login', ({ providerId }) => {
				if (!providerId) return
				setFailure(undefined)
				setProviderId(providerId)
			}),
		[],
	)

	useEffect(() => {
		if (!providerId) return
		let newest = 0
		const check = async () => {
			const own = ++newest
			const isSettled = await hasAccountOrIsGone(providerId).catch(() => false)
			if (isSettled && own === newest) setProviderId(undefined)
		}
		const stops = [
			onPush('provider:sessions-changed', () => void check()),
			onPush('providers:changed', () => void check()),
		]
		return () => {
			newest = -1
			for (const stop of stops) stop()
		}
	}, [providerId])

	if (!providerId) return null
	const provider = recordOf(providerId).name || providerId

	const signIn = async () => {
		setSigningIn(true)
		setFailure(undefined)
		try {
			await ipcClient.providers.session.open.invoke({ providerId })
			setProviderId(undefined)
		} catch (error) {
			setFailure(errorText(error))
		}
		setSigningIn(false)
	}

	return (
		<div className="pointer-events-none fixed inset-x-0 top-12 z-30 flex justify-center px-4">
			<div
				role="status"
				className="surface-floating pointer-events-auto flex items-center gap-2 rounded-xl py-2 pr-2 pl-3.5"
			>
				{failure ? translateReason(failure, locale) : t('provider.loginBanner.message', { provider })}
				<Button look="primary" size="sm" busy={isSigningIn} onClick={() => void signIn()} className="ml-1.5">
					{!isSigningIn && <LogIn aria-hidden />} {t('provider.loginBanner.login')}
				</Button>
				<Button look="quiet" size="sm" onClick={() => setProviderId(undefined)} className="text-muted-foreground">
					{t('provider.loginBanner.dismiss')}
				</Button>
			</div>
		</div>
	)
}

async function hasAccountOrIsGone(providerId: string): Promise<boolean> {
	const [stored, { accounts }] = await Promise.all([
		ipcClient.providers.list.invoke(),
		ipcClient.providers.session.overview.invoke(),
	])
	return !stored.some(({ id }) => id === providerId) || (accounts[providerId] ?? []).length > 0
}
