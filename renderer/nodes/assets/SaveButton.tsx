import { Download } from 'lucide-react'
import { useState } from 'react'
import { whyOf } from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { Button, IconButton, type IconButtonProps, type ToastKind } from '../../ui'

interface SaveButtonProps {
	url: string
	/** Of the file to be, without its extension. */
	name: string
	/** Tells what came of it, in windows without a canvas. */
	say?(text: string, kind: ToastKind): void
}

/** Has files of the app copied to where people want them. The button is busy until they are there. */
export function useSaving(
	save: (title: string) => Promise<{ saved: boolean; path?: string }>,
	say: SaveButtonProps['say'] = showToast,
) {
	const { t, locale } = useLocale()
	const [busy, setBusy] = useState(false)
	const onClick = async () => {
		setBusy(true)
		try {
			const { saved, path } = await save(t('canvas.saveTo'))
			if (saved) say(t('canvas.toast.savedFile', { path: path ?? '' }), 'success')
		} catch (error) {
			say(t('canvas.notSaved', { reason: translateReason(whyOf(error), locale) }), 'error')
		}
		setBusy(false)
	}
	return { busy, onClick: () => void onClick() }
}

const useSavingOne = ({ url, name, say }: SaveButtonProps) =>
	useSaving((title) => ipcClient.video.save.invoke({ assetUrl: url, name, title }), say)

export function SaveButton(props: SaveButtonProps) {
	const { t } = useLocale()
	const saving = useSavingOne(props)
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
		<IconButton {...look} {...useSavingOne({ url, name, say })} label={t('canvas.saveAs')}>
			<Download />
		</IconButton>
	)
}
