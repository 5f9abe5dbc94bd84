/*
 * Draws rows of buttons that open pages of the web service in the browser, in the language of the
 * app.
 */
import { ExternalLink } from 'lucide-react'
import { type TextKey, useLocale } from '../../core/locale'
import { openInBrowser } from '../../frame/openInBrowser'
import { Button } from '../../ui'
import { SettingRow, SettingsGroup } from '../../ui/SettingsPage'

/** Links to pages of the web service. Without a web service there is nothing to show. */
export function WebLinks() {
	const { t, locale } = useLocale()
	// The bridge itself may be absent, which counts as having no web service.
	const webBaseUrl = globalThis.pageBridge?.webBaseUrl
	if (!webBaseUrl) return null

	// `path` needs its leading slash and no query of its own: '/changelog' in English becomes the
	// base address plus '/changelog?lang=en-US'.
	const linkTo = (path: string, text: TextKey) => (
		<Button onClick={() => openInBrowser(`${webBaseUrl}${path}?lang=${locale}`)}>
			<ExternalLink />
			{t(text)}
		</Button>
	)
	return (
		<SettingsGroup>
			<SettingRow label={t('settings.about.changelog.label')} note={t('settings.about.changelog.note')}>
				{linkTo('/changelog', 'settings.about.changelog.open')}
			</SettingRow>
			<SettingRow label={t('settings.about.help.label')}>
				{linkTo('/download', 'settings.about.downloadPage')}
			</SettingRow>
		</SettingsGroup>
	)
}
