import { Download } from 'lucide-react'
import { useState } from 'react'
import { whyOf } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { Button, IconButton, type IconButtonProps, type ToastKind } from '../../ui'

interface SaveButtonProps {
	url: string
	/** The name that the save dialog suggests for the file. */
	name: string
	/** Shows whether the file was saved. Needed in windows without a canvas, where `showToast` shows nothing. */
	say?(text: string, kind: ToastKind): void
}

/** Saves a copy of the file where the user chooses. The button is busy until the copy is written. */
function useSaving({ url, name, say = showToast }: SaveButtonProps) {
	const { t, locale } = useLocale()
	const [busy, setBusy] = useState(false)
	const onClick = async () => {
		setBusy(true)
		try {
			const { saved, path } = await ipcClient.video.save.invoke({ assetUrl: url, name, title: t('canvas.saveTo') })
			if (saved) say(t('canvas.toast.savedFile', { path: path ?? '' }), 'success')
		} catch (error) {
			say(t('canvas.notSaved', { reason: translateReason(whyOf(error), locale) }), 'error')
		}
		setBusy(false)
	}
	return { busy, onClick: () => void onClick() }
}

export function SaveButton(props: SaveButtonProps) {
	const { t } = useLocale()
	const saving = useSaving(props)
	return (
		<Button look="quiet" {...saving}>
			{!saving.busy && <Download />}
			{t('canvas.saveAs')}
		</Button>
	)
}

/** `SaveButton` as an icon, for places with little room. */
export function SaveIcon({ url, name, say, ...look }: SaveButtonProps & Pick<IconButtonProps, 'size' | 'className'>) {
	const { t } = useLocale()
	return (
		<IconButton {...look} {...useSaving({ url, name, say })} label={t('canvas.saveAs')}>
			<Download />
		</IconButton>
	)
}
