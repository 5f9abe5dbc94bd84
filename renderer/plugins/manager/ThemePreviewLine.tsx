/*
 * Shows a market theme's colours, with or without a caption, by asking the main process for a
 * preview of its repo. Both components go through usePreview and render nothing while it has no
 * data.
 */
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { ColorStrip } from '../../ui'

const usePreview = (repo: string) => useAnswer(queryOf(ipcClient.themes.previewMarket, { repo })).data

/** The colours of a theme of the market, before it is installed. */
export function ThemeColors({ repo }: { repo: string }) {
	const colors = usePreview(repo)?.colors
	if (!colors) return null
	// The card falls back to the background resolved just before it: with only background '#123'
	// given, the strip shows '#123', '#123', '#7b2cff', '#fff'.
	const { background = '#000', card = background, primary = '#7b2cff', foreground = '#fff' } = colors
	return <ColorStrip colors={[background, card, primary, foreground]} className="h-6 w-24" />
}

/** `ThemeColors` with a caption and the theme's name. */
export function ThemePreviewLine({ repo }: { repo: string }) {
	const { t } = useLocale()
	const preview = usePreview(repo)
	if (!preview) return null
	return (
		<div className="flex flex-wrap items-center gap-2">
			<span className="text-muted-foreground">{t('marketTab.themePreview')}</span>
			<ThemeColors repo={repo} />
			<span>{preview.label}</span>
		</div>
	)
}
