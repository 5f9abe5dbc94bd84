import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { ColorStrip } from '../../ui'

/** What a theme of the market looks like, before it is installed. */
export function ThemePreviewLine({ repo }: { repo: string }) {
	const { t } = useLocale()
	const preview = useAnswer(queryOf(ipcClient.themes.previewMarket, { repo })).data
	if (!preview) return null
	const { background = '#000', card = background, primary = '#7b2cff', foreground = '#fff' } = preview.colors
	return (
		<div className="flex flex-wrap items-center gap-2">
			<span className="text-muted-foreground">{t('marketTab.themePreview')}</span>
			<ColorStrip colors={[background, card, primary, foreground]} className="h-6 w-24" />
			<span>{preview.label}</span>
		</div>
	)
}
