/*
 * Draws the settings of a service that is used through accounts at its web site: signing in and
 * out, the list of accounts, the address and the models. Requests about accounts run through
 * `act`, which locks the buttons and shows a failure below them. The accounts and the state of a
 * sign-in come from `useAccountsOf`, so the result of a request shows up there and not in its
 * return value. The default mark and the address go straight to `changeProvider`, without the lock
 * or the error line.
 */
import { Globe, LogIn, Plus, Star } from 'lucide-react'
import { useState } from 'react'
import { errorText } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAccountsOf } from '../../frame/webAccounts'
import { Button, ErrorLine, Field, SavedInput } from '../../ui'
import { AccountRow } from './AccountRow'
import { IconLabel } from './IconLabel'
import { ModelListEditor } from './ModelListEditor'
import type { EditorProps } from './ProviderEditor'
import { changeProvider } from './providerList'

/** What can be set of a service that works through an account at its web site. */
export function WebAccountEditor({ provider, calledField }: EditorProps) {
	const { t } = useLocale()
	const { id, apiHost, isDefault } = provider
	const { accounts, signInState } = useAccountsOf(id)
	const [isBusy, setBusy] = useState(false)
	const [error, setError] = useState('')
	// A sign-in can be under way without a request of this editor, so both are checked before
	// another account action is offered. The sign-in button shows the two apart: busy during a
	// sign-in, disabled during a request.
	const isWaiting = isBusy || signInState !== undefined
	/**
	 * An account whose web site didn't accept an order, or didn't show the progress of one. The site may want the user to
	 * sign in again.
	 */
	const inDoubt = accounts.find(({ status, disabled }) => status === 'unchecked' && !disabled)

	// Runs one request at a time for the buttons and the account rows. It catches what the action
	// throws, so callers can drop the promise with `void`. The return value is ignored.
	const act = async (action: () => Promise<unknown>) => {
		setBusy(true)
		setError('')
		try {
			await action()
		} catch (failure) {
			setError(errorText(failure))
		} finally {
			// Also runs after a failure, or the buttons would stay locked and the user couldn't
			// try again.
			setBusy(false)
		}
	}
	const { session } = ipcClient.providers

	// The first button opens the account in doubt if there is one, otherwise the one that has the
	// service's own id. Only the second button asks for a further account.
	return (
		<div className="grid grid-cols-1 gap-3 border-border border-t bg-background/60 px-3.5 py-3.5">
			<div className="flex flex-wrap items-center gap-2">
				<Button
					look={accounts.length === 0 ? 'primary' : 'outline'}
					autoFocus={calledField === 'account'}
					busy={signInState !== undefined}
					disabled={isBusy}
					onClick={() => void act(() => session.open.invoke({ providerId: inDoubt?.providerId ?? id }))}
				>
					{signInState === undefined && <LogIn aria-hidden />}
					{t(signInState ? `provider.session.signIn.${signInState}` : 'provider.session.login')}
				</Button>
				{accounts.length > 0 && (
					<>
						<Button
							disabled={isWaiting}
							data-tooltip={t('provider.session.addAccount.title')}
							onClick={() => void act(() => session.open.invoke({ providerId: id, addAccount: true }))}
						>
							<Plus aria-hidden /> {t('provider.session.addAccount')}
						</Button>
						<Button
							look="quiet"
							disabled={isWaiting}
							onClick={() => void act(() => session.logout.invoke({ providerId: id }))}
							className="text-muted-foreground not-disabled:hover:text-destructive-ink"
						>
							{t('provider.session.logout')}
						</Button>
					</>
				)}
				<Button disabled={isDefault} onClick={() => changeProvider(id, () => ({ isDefault: true }))}>
					<Star aria-hidden /> {t(isDefault ? 'provider.default.label' : 'provider.default.setButton')}
				</Button>
			</div>
			{error && <ErrorLine>{error}</ErrorLine>}
			{accounts.length > 0 && (
				<section className="grid grid-cols-1 gap-1.5">
					<h3 className="font-medium">{t('provider.session.accounts')}</h3>
					<ul className="grid grid-cols-1 divide-y rounded-lg border">
						{accounts.map((account) => (
							<AccountRow
								key={account.providerId}
								account={account}
								isDisabled={isWaiting}
								act={(action) => void act(action)}
								open={() => void act(() => session.open.invoke({ providerId: account.providerId }))}
							/>
						))}
					</ul>
				</section>
			)}
			<Field label={<IconLabel icon={<Globe aria-hidden />}>{t('provider.apiBase.label')}</IconLabel>}>
				<SavedInput
					type="url"
					stored={apiHost}
					onSave={(typed) => changeProvider(id, () => ({ apiHost: typed.trim() }))}
				/>
			</Field>
			<ModelListEditor provider={provider} />
		</div>
	)
}
