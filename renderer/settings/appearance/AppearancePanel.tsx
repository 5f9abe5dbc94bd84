/*
 * Lays out the appearance settings: a preview, the mode and themes, the accent, and switches for
 * the interface. The mode and accent choosers and the export row fetch their own state from hooks,
 * while the theme pickers and the preview get theirs as props. The two switches write straight to
 * the interface settings, and the new value comes back through `useInterfaceSettings`, which also
 * updates the preview.
 */
import { changeInterfaceSettings, useInterfaceSettings } from '../../core/interfaceSettings'
import { useLocale } from '../../core/locale'
import { useTheme } from '../../core/theme'
import { SettingsGroup, SettingsPage, SwitchRow } from '../../ui/SettingsPage'
import { AccentChooser } from './AccentChooser'
import { LookPreview } from './LookPreview'
import { ModeChooser } from './ModeChooser'
import { ThemeExportRow } from './ThemeExportRow'
import { ThemeSlotPicker } from './ThemeSlotPicker'

export function AppearancePanel() {
	const { t } = useLocale()
	const { prefs, themes, setSlotTheme } = useTheme()
	const { nodeGlow, toastEnabled } = useInterfaceSettings()
	// Shared by both pickers, which differ only in label and slot. `setSlotTheme` can serve both
	// because a picker passes its slot along with the theme id.
	const slots = { prefs, themes, onPick: setSlotTheme }
	return (
		<SettingsPage title={t('settings.appearance.title')}>
			<SettingsGroup heading={t('settings.appearance.preview.label')}>
				<LookPreview nodeGlow={nodeGlow} />
			</SettingsGroup>
			<SettingsGroup heading={t('settings.appearance.section.theme')}>
				<ModeChooser />
				<ThemeSlotPicker label={t('settings.appearance.themeLight')} slot="light" {...slots} />
				<ThemeSlotPicker label={t('settings.appearance.themeDark')} slot="dark" {...slots} />
				<ThemeExportRow />
			</SettingsGroup>
			<SettingsGroup heading={t('settings.appearance.section.accent')}>
				<AccentChooser />
			</SettingsGroup>
			<SettingsGroup heading={t('settings.appearance.section.interface')}>
				<SwitchRow
					label={t('settings.appearance.nodeGlow.label')}
					note={t('settings.appearance.nodeGlow.note')}
					isOn={nodeGlow}
					onChange={(isOn) => changeInterfaceSettings({ nodeGlow: isOn })}
				/>
				<SwitchRow
					label={t('settings.appearance.toast.label')}
					note={t('settings.appearance.toast.note')}
					isOn={toastEnabled}
					onChange={(isOn) => changeInterfaceSettings({ toastEnabled: isOn })}
				/>
			</SettingsGroup>
		</SettingsPage>
	)
}
