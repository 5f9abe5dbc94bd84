import { useLocale } from '../../core/locale'
import { WindowLink } from '../window/WindowLink'

/** Leads to the window in which plugins are found and installed. */
export function PluginsPanel() {
	const { t } = useLocale()
	return (
		<WindowLink
			opens="plugins"
			title={t('settings.plugins.title')}
			label={t('settings.plugins.center.label')}
			note={t('settings.plugins.center.note')}
			button={t('settings.plugins.openButton')}
		/>
	)
}
