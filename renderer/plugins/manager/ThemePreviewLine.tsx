import { useEffect, useState } from 'react'
import { ipcClient } from '../../app/ipcClient'
import { useLocale } from '../../app/locale'
import { ColorStrip } from '../../ui'

type Preview = Awaited<ReturnType<typeof ipcClient.themes.previewMarket.invoke>>

/** What a theme of the market looks like, before it is installed. */
export function ThemePreviewLine({ repo }: { repo: string }) {
	const { t } = useLocale()
	const [preview, setPreview] = useState<Preview>(null)
	useEffect(() => {
		let isWanted = true
		setPreview(null)
		const show = (found: Preview) => isWanted && setPreview(found)
		ipcClient.themes.previewMarket.invoke({ repo }).then(show, () => show(null))
		return () => {
			isWanted = false
		}
	}, [repo])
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
