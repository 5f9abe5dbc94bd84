/*
 * Draws the account page: signing in or out, the consent to statistics and the publishing
 * accounts. `SignIn` takes its state from `useAuth` and shows one of four things: nothing yet, the
 * signed-in user, a device code that waits for approval, or the button to sign in. The consent is
 * stored apart from that, through `useStoredSwitch`.
 */
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { DeviceCodeCard, useAuth } from '../../frame/auth'
import { closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { Button, ErrorLine } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage, SwitchRow } from '../../ui/SettingsPage'
import { useStoredSwitch } from '../window/useStoredSwitch'
import { PublishAccountsPanel } from './PublishAccountsPanel'

const STATISTICS = {
	// Only an explicit `true` counts as consent, so an answer that was never given reads as off.
	read: async () => (await ipcClient.telemetry.getConsent.invoke({})) === true,
	write: (consented: boolean) => ipcClient.telemetry.setConsent.invoke({ consented }),
	fallback: false,
}

export function AccountPanel() {
	const { t } = useLocale()
	const [areStatisticsOn, setStatistics] = useStoredSwitch(STATISTICS)
	return (
		<SettingsPage title={t('settings.account.title')}>
			<SignIn />
			<SettingsGroup>
				<SwitchRow
					label={t('telemetry.consent.title')}
					note={t('telemetry.consent.body')}
					isOn={areStatisticsOn}
					onChange={setStatistics}
				/>
			</SettingsGroup>
			<PublishAccountsPanel />
			<SettingsGroup>
				<SettingRow label={t('settings.account.localFirst.label')} note={t('settings.account.localFirst.note')} />
			</SettingsGroup>
		</SettingsPage>
	)
}

/**
 * The order of the checks below matters: a known user hides a waiting code, and a waiting code
 * hides the button.
 */
function SignIn() {
	const { t } = useLocale()
	const { state, isKnown, pending, waiting, signIn, cancel, reopen, signOut } = useAuth()
	// The button's busy look comes from `pending`, while this action only supplies the error,
	// which is shown as a general text.
	const signingIn = useAction(() => signIn())
	// The window closes only after signing out has succeeded. If `signOut` rejects, it stays open
	// and the row shows the error.
	const signingOut = useAction(async () => {
		await signOut()
		closeRoleWindow()
	})
	// Without this, the button to sign in would appear briefly for somebody who is already signed
	// in.
	if (!isKnown) return null
	if (state.user) {
		return (
			<SettingsGroup>
				<SettingRow
					label={<span className="select-text">{state.user.email}</span>}
					note={signingOut.error && <ErrorLine>{signingOut.error}</ErrorLine>}
				>
					<Button busy={signingOut.isRunning} onClick={() => signingOut.run()}>
						{t('settings.account.signout')}
					</Button>
				</SettingRow>
			</SettingsGroup>
		)
	}
	if (waiting) return <DeviceCodeCard waiting={waiting} onReopen={reopen} onCancel={cancel} />
	return (
		<SettingsGroup>
			<SettingRow
				label={t('settings.account.signin.label')}
				note={
					<>
						{t('settings.account.signin.note')}
						{signingIn.error && <ErrorLine className="mt-1.5">{t('onboarding.error')}</ErrorLine>}
					</>
				}
			>
				<Button look="primary" busy={pending} onClick={() => signingIn.run()}>
					{t('settings.account.signin.button')}
				</Button>
			</SettingRow>
		</SettingsGroup>
	)
}
