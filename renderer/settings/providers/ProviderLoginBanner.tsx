import { LogIn } from 'lucide-react'
import { useCallback, useEffect, useRef, useState } from 'react'
import { errorText, type ProviderSessionView, providerIdOfAccount } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { siteName, translateReason, useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { useAccountsOf } from '../../frame/webAccounts'
import { Button } from '../../ui'

interface Missing {
	/** A provider's first account has the provider's id. */
	accountId: string
	/** The jobs that have failed because this account wasn't signed in. */
	jobIds: string[]
}

/**
 * Asks the user to sign in to a service if generations have failed without an account. They are retried once the user
 * has signed in.
 */
export function ProviderLoginBanner() {
	const { t, locale } = useLocale()
	/** The newest entry is last. The banner asks the user to sign in to its account. */
	const [missing, show] = useState<readonly Missing[]>([])
	const accountId = missing.at(-1)?.accountId
	/** The newest list, even if React hasn't drawn it yet. */
	const latest = useRef(missing)
	const setMissing = useCallback((all: readonly Missing[]) => {
		latest.current = all
		show(all)
	}, [])
	const [failure, setFailure] = useState<string>()
	const { signInState } = useAccountsOf(providerIdOfAccount(accountId ?? ''))

	useEffect(() => {
		const settle = async (one: Missing) => {
			const outcome = await findOutcome(providerIdOfAccount(one.accountId)).catch(() => undefined)
			if (!outcome || !latest.current.includes(one)) return
			setMissing(without(latest.current, one.accountId))
			if (outcome === 'signedIn') for (const jobId of one.jobIds) void retryFailed(jobId)
		}
		const check = () => {
			for (const one of latest.current) void settle(one)
		}
		const stops = [
			onPush('provider:needs-login', ({ providerId: accountId, jobId }) => {
				if (!accountId) return
				setFailure(undefined)
				const { jobIds = [] } = latest.current.find((one) => one.accountId === accountId) ?? {}
				setMissing([...without(latest.current, accountId), { accountId, jobIds: [...jobIds, jobId] }])
			}),
			onPush('provider:sessions-changed', check),
			onPush('providers:changed', check),
		]
		return () => stops.forEach((stop) => void stop())
	}, [setMissing])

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
				<Button
					look="quiet"
					size="sm"
					onClick={() => setMissing(without(latest.current, accountId))}
					className="text-muted-foreground"
				>
					{t('provider.loginBanner.dismiss')}
				</Button>
			</div>
		</div>
	)
}

const without = (all: readonly Missing[], accountId: string): Missing[] =>
	all.filter((one) => one.accountId !== accountId)

/**
 * Whether a retry may succeed with this account. The site of an `unchecked` account has failed before, so a retry
 * would probably fail too. An account whose free pictures are used up may still make films.
 */
const mayServe = ({ status, disabled }: ProviderSessionView): boolean =>
	(status === 'unused' || status === 'logged_in') && !disabled

async function findOutcome(providerId: string): Promise<'gone' | 'signedIn' | undefined> {
	const [stored, { accounts }] = await Promise.all([
		ipcClient.providers.list.invoke(),
		ipcClient.providers.session.overview.invoke(),
	])
	if (!stored.some(({ id }) => id === providerId)) return 'gone'
	return (accounts[providerId] ?? []).some(mayServe) ? 'signedIn' : undefined
}

/** Retries the job unless the user has done so meanwhile, because a second run would be another order. */
async function retryFailed(jobId: string): Promise<void> {
	const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
	if (job?.status === 'failed') await ipcClient.jobs.retry.invoke(jobId).catch(() => {})
}
