import { useLocale } from '../../core/locale'
import { WindowLink } from '../window/WindowLink'

/** Leads to the window where the user sets keyboard shortcuts. */
export function ShortcutsPanel() {
	const { t } = useLocale()
	return (
		<WindowLink
			opens="shortcuts"
			title={t('settings.shortcuts.title')}
			label={t('settings.shortcuts.center.label')}
			note={t('settings.shortcuts.center.note')}
			button={t('settings.shortcuts.openButton')}
		/>
	)
}
