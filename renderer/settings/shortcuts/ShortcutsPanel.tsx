import { useLocale } from '../../app/locale'
import { closeRoleWindow } from '../../app/windows/closeRoleWindow'
import { openWindow } from '../../app/windows/openWindow'
import { Button } from '../../ui'
import { SettingRow, SettingsGroup, SettingsPage } from '../window/SettingsPage'

/** Leads to the window in which keys are recorded. */
export function ShortcutsPanel() {
	const { t } = useLocale()
	const open = () => {
		openWindow('shortcuts')
		closeRoleWindow()
	}
	return (
		<SettingsPage title={t('settings.shortcuts.title')}>
			<SettingsGroup>
				<SettingRow label={t('settings.shortcuts.center.label')} note={t('settings.shortcuts.center.note')}>
					<Button onClick={open}>{t('settings.shortcuts.openButton')}</Button>
				</SettingRow>
			</SettingsGroup>
		</SettingsPage>
	)
}
