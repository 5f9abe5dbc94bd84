import { Download } from 'lucide-react'
import { useState } from 'react'
import { whyOf } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { Button, IconButton, type IconButtonProps, type ToastKind } from '../../ui'

interface SaveButtonProps {
	url: string
	/** Of the file to be. */
	name: string
	/** Tells what came of it, in windows without a canvas. */
	say?(text: string, kind: ToastKind): void
}

/** Copies a file of the app to where people want it. The button is busy until it is there. */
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

/** The same where there is little room. */
export function SaveIcon({ url, name, say, ...look }: SaveButtonProps & Pick<IconButtonProps, 'size' | 'className'>) {
	const { t } = useLocale()
	return (
		<IconButton {...look} {...useSaving({ url, name, say })} label={t('canvas.saveAs')}>
			<Download />
		</IconButton>
	)
}
