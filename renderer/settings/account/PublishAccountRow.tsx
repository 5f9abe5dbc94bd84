/*
 * Draws one account with its status, three actions and its tags. Signing in, checking and removing
 * are separate `useAction` states, so each has its own progress and error. The calls return
 * nothing that is used here: the status comes from the `account` prop and the error of a check
 * from the shared publish lists, so the row changes when those do.
 */
import { RefreshCw } from 'lucide-react'
import { cn, type PublishAccount } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { accountName, platformName } from '../../core/publishing/accountName'
import { PlatformBadge } from '../../core/publishing/PlatformBadge'
import { usePublishLists } from '../../core/publishing/publishLists'
import { useAction } from '../../core/useAction'
import { Badge, Button, confirm, ErrorLine } from '../../ui'
import { AccountTags } from './AccountTags'

/** One publishing account: its sign-in status, the buttons to renew that, and its tags. */
export function PublishAccountRow({ account }: { account: PublishAccount }) {
	const { t, locale } = useLocale()
	// `isSigningIn` may be missing, which counts as false. While it is true, it replaces the
	// status text, keeps the sign-in button busy and disables the check.
	const { id, platform, status, isSigningIn = false, profile } = account
	const name = accountName(account, locale)
	// This is the stored reason for this account, which is translated below. It is separate from
	// `checking.error`, which tells that the call itself failed, so both lines can appear.
	const checkError = usePublishLists(({ checkErrors }) => checkErrors[id])
	// The `accountId` makes this a renewed sign-in for an existing account, whereas
	// `AddPublishAccount` sends a label and tags instead.
	const signingIn = useAction(async () => {
		await ipcClient.publish.login.open.invoke({ platform, accountId: id })
	})
	const checking = useAction(async () => {
		await ipcClient.publish.login.check.invoke({ accountId: id })
	})
	// The question is part of the action, so the action lasts until it is answered. Declining ends
	// it without a call and without an error.
	const removing = useAction(async () => {
		const isWanted = await confirm({
			title: t('settings.account.publish.remove.title', { label: name }),
			message: t('settings.account.publish.remove.confirm'),
			confirmLabel: t('settings.account.publish.remove'),
			danger: true,
		})
		if (isWanted) await ipcClient.publish.accounts.remove.invoke({ id })
	})
	// One line serves all three actions, and the first error in this order wins: if signing in and
	// removing have both failed, only the sign-in error shows.
	const failure = signingIn.error || checking.error || removing.error
	return (
		<div className="grid gap-2 px-4 py-3">
			<div className="flex flex-wrap items-center gap-x-2.5 gap-y-2">
				<span
					aria-hidden
					className={cn('size-2 shrink-0 rounded-full', status === 'logged_in' ? 'bg-success' : 'bg-warning')}
				/>
				<PlatformBadge platform={platform} />
				<div className="grid min-w-40 flex-1 grid-cols-1 gap-0.5">
					<div className="flex items-center gap-2">
						<span className="truncate font-medium">{name}</span>
						<Badge>{platformName(platform, locale)}</Badge>
					</div>
					<span className="truncate text-muted-foreground text-xs">
						{isSigningIn
							? t('provider.session.signIn.open')
							: [t(`settings.account.publish.status.${status}`), profile?.username].filter(Boolean).join(' · ')}
					</span>
				</div>
				<div className="flex gap-1.5">
					<Button size="sm" busy={signingIn.isRunning || isSigningIn} onClick={() => signingIn.run()}>
						{t('settings.account.publish.login')}
					</Button>
					<Button size="sm" busy={checking.isRunning} disabled={isSigningIn} onClick={() => checking.run()}>
						{!checking.isRunning && <RefreshCw aria-hidden />}
						{t(checking.isRunning ? 'settings.account.publish.checking' : 'settings.account.publish.check')}
					</Button>
					<Button
						size="sm"
						look="quiet"
						disabled={removing.isRunning}
						onClick={() => removing.run()}
						className="text-destructive-ink"
					>
						{t('settings.account.publish.remove')}
					</Button>
				</div>
			</div>
			{checkError && (
				<ErrorLine className="text-xs">
					{`${t('settings.account.publish.verify.failed')}: ${translateReason(checkError, locale)}`}
				</ErrorLine>
			)}
			{failure && <ErrorLine className="text-xs">{failure}</ErrorLine>}
			<AccountTags account={account} />
		</div>
	)
}
