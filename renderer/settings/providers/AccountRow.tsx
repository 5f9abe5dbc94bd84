/*
 * Shows one web-site account with its state and the buttons to rename, disable, release, check or
 * remove it. Changes go to the main process through `ipcClient.providers.session`, wrapped in
 * `act`, which the parent supplies so that it can disable the buttons and show failures. The only
 * state kept here is the name being typed; everything else comes from `account`.
 */
import { Pencil, Power, RefreshCw, Trash2, Unlock } from 'lucide-react'
import { useState } from 'react'
import { ACCOUNT_LABEL_MAX, cn, type ProviderSessionView } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { SESSION_DOTS } from '../../core/sessionDots'
import { IconButton, Input } from '../../ui'

interface AccountRowProps {
	account: ProviderSessionView
	isDisabled: boolean
	/** Runs a change. Other changes are disabled meanwhile, and a failure is shown. */
	act(action: () => Promise<unknown>): void
	/** Shows the account's site. */
	open(): void
}

/** One web-site account: its status, its name, and whether it is used. */
export function AccountRow({ account, isDisabled, act, open }: AccountRowProps) {
	const { t } = useLocale()
	// `providerId` is what identifies the account in each call below, hence the local name. An
	// account without a number counts as the first.
	const { providerId: accountId, status, account: number = 1, label, disabled, parkedUntil } = account
	// `undefined` means that no renaming is going on. An empty string is different: the field is
	// open and has been emptied.
	const [typedName, setTypedName] = useState<string>()
	const { session } = ipcClient.providers
	// With no label, account 2 is shown by the translated text for number 2. The rename field then
	// starts empty, not with this substitute.
	const name = label ?? t('provider.session.account', { n: number })

	// Runs on Enter and when the field loses focus. It closes the field first, then sends the name
	// only if it differs from the label apart from outer spaces. A missing label equals an empty
	// one, so opening the field and leaving it untouched sends nothing.
	const rename = () => {
		if (typedName === undefined) return
		setTypedName(undefined)
		if (typedName.trim() !== (label ?? '')) act(() => session.update.invoke({ accountId, label: typedName }))
	}

	return (
		<li className="flex min-h-10 items-center gap-2.5 py-1 pr-1.5 pl-3">
			<span aria-hidden className={cn('size-2 shrink-0 rounded-full', SESSION_DOTS[status])} />
			<div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2.5">
				{typedName === undefined ? (
					<span className="max-w-full truncate">{name}</span>
				) : (
					<Input
						autoFocus
						aria-label={t('provider.session.rename.title')}
						placeholder={t('provider.session.rename.placeholder')}
						maxLength={ACCOUNT_LABEL_MAX}
						value={typedName}
						onChange={(event) => setTypedName(event.target.value)}
						onBlur={rename}
						onKeyDown={(event) => {
							// While an input method is composing, Enter and Escape belong to it:
							// they accept or dismiss a candidate and must not end the renaming.
							if (event.nativeEvent.isComposing) return
							if (event.key === 'Enter') rename()
							// Other keys leave here, so that their default action isn't prevented.
							if (event.key !== 'Escape') return
							// Only the renaming ends, not the window.
							event.preventDefault()
							// Drops the typed text without calling `rename`, so the label stays as
							// it was.
							setTypedName(undefined)
						}}
						className="h-7 max-w-56"
					/>
				)}
				<span className={cn('max-w-full text-xs', parkedUntil ? 'text-warning-ink' : 'text-muted-foreground')}>
					<AccountState account={account} />
				</span>
			</div>
			<IconButton
				size="sm"
				disabled={isDisabled}
				label={t('provider.session.rename.title')}
				onClick={() => setTypedName(label ?? '')}
			>
				<Pencil />
			</IconButton>
			<IconButton
				size="sm"
				disabled={isDisabled}
				label={t(disabled ? 'provider.session.enable.title' : 'provider.session.disable.title')}
				onClick={() => act(() => session.update.invoke({ accountId, disabled: !disabled }))}
			>
				<Power />
			</IconButton>
			{parkedUntil !== undefined && (
				<IconButton
					size="sm"
					disabled={isDisabled}
					label={t('provider.session.clearQuota.title')}
					onClick={() => act(() => session.clearQuota.invoke({ accountId }))}
				>
					<Unlock />
				</IconButton>
			)}
			<IconButton size="sm" disabled={isDisabled} label={t('provider.session.checkAccount.title')} onClick={open}>
				<RefreshCw />
			</IconButton>
			<IconButton
				size="sm"
				disabled={isDisabled}
				label={t('provider.session.removeAccount.title')}
				onClick={() => act(() => session.removeAccount.invoke({ accountId }))}
				className="not-disabled:hover:text-destructive-ink"
			>
				<Trash2 />
			</IconButton>
		</li>
	)
}

/**
 * Gives the state in words, by precedence: disabled comes before a used-up quota, and that before
 * the session status. A disabled account that is also parked thus reads as disabled.
 */
function AccountState({ account }: Pick<AccountRowProps, 'account'>) {
	const { status, disabled, parked = [], parkedUntil } = account
	const { t, locale } = useLocale()
	if (disabled) return t('provider.session.disabled')
	if (parkedUntil === undefined) return t(`provider.session.status.${status}`)
	const time = new Date(parkedUntil).toLocaleString(locale, {
		month: 'short',
		day: 'numeric',
		hour: '2-digit',
		minute: '2-digit',
	})
	// Each parked medium has its own text, and `Intl.ListFormat` joins them with the commas and
	// the "and" of the user's language.
	const media = parked.map((one) => t(`provider.session.quotaParked.${one}`))
	return t('provider.session.quotaParked', { media: new Intl.ListFormat(locale).format(media), time })
}
