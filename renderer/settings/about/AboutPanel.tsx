/*
 * Draws the settings page with the app's version and updates, the two update switches, the
 * language and the web links. Each switch is described by a constant that reads and writes its
 * value in the main process, and `useStoredSwitch` turns that into a value and a setter. The
 * language goes through the locale context instead.
 */
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { askMain } from '../../core/pageBridge'
import { AppLogo, Select } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage, SwitchRow } from '../../ui/SettingsPage'
import { UpdateSection } from '../updates/UpdateSection'
import { useStoredSwitch } from '../window/useStoredSwitch'
import { WebLinks } from './WebLinks'

/**
 * The constants live outside the component, so each render hands `useStoredSwitch` the same
 * object.
 */
const AUTO_UPDATE = {
	read: async () => (await askMain<{ autoUpdate: boolean }>('update-settings:get')).autoUpdate,
	write: (isOn: boolean) => askMain('update-settings:set', isOn),
	fallback: true,
}

const BETA_CHANNEL = {
	// The main process keeps a channel name, but the switch needs a boolean: 'beta' is on, and any
	// other name is off.
	read: async () => (await askMain<{ channel: string }>('update-channel:get')).channel === 'beta',
	// The channel has to be set before the check starts. The check itself isn't awaited, so the
	// write ends without it.
	write: async (isOn: boolean) => {
		await askMain('update-channel:set', isOn)
		// Checks again, because the version that was found before belongs to the other channel.
		void askMain('check-update')
	},
	fallback: false,
}

export function AboutPanel() {
	const { t, locale, setLocale } = useLocale()
	// As long as a value is `undefined`, its row shows no note, rather than the text for "off".
	const [isAutoUpdateOn, setAutoUpdate] = useStoredSwitch(AUTO_UPDATE)
	const [isBetaOn, setBeta] = useStoredSwitch(BETA_CHANNEL)
	// This is `undefined` until the answer arrives, and `UpdateSection` is drawn with that too.
	const version = useAnswer(queryOf(ipcClient.system.getAppInfo)).data?.version
	return (
		<SettingsPage>
			<div className="flex justify-center">
				<AppLogo height={64} />
			</div>
			<SettingsGroup>
				<div className="px-4 py-3">
					<UpdateSection version={version} />
				</div>
				<SwitchRow
					label={t('settings.about.autoUpdate.label')}
					note={isAutoUpdateOn !== undefined && t(`settings.about.autoUpdate.${isAutoUpdateOn ? 'on' : 'off'}`)}
					isOn={isAutoUpdateOn}
					onChange={setAutoUpdate}
				/>
				<SwitchRow
					label={t('settings.about.betaChannel.label')}
					note={isBetaOn !== undefined && t(`settings.about.betaChannel.${isBetaOn ? 'on' : 'off'}`)}
					isOn={isBetaOn}
					onChange={setBeta}
				/>
			</SettingsGroup>
			<SettingsGroup>
				<SettingRow label={t('settings.about.language.label')} note={t('settings.about.language.note')}>
					<Select
						label={t('settings.about.language.label')}
						value={locale}
						options={[
							{ value: 'zh-CN', label: t('settings.about.language.zhCN') },
							{ value: 'en-US', label: t('settings.about.language.enUS') },
						]}
						onChange={setLocale}
						className="w-36 shrink-0"
					/>
				</SettingRow>
			</SettingsGroup>
			<WebLinks />
		</SettingsPage>
	)
}
