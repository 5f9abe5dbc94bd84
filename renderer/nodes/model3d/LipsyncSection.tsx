import { useEffect, useState } from 'react'
import type { CanvasNode } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { Button, Input } from '../../ui'
import { isRunning } from '../generation/runs'
import { orderLipsync } from './orderLipsync'

/** Only plugins bring vendors who can do it. */
export function useCanLipsync(): boolean {
	const [canLipsync, setCanLipsync] = useState(false)
	useEffect(() => {
		const ask = () =>
			void ipcClient.gen.lipsync.available.invoke().then(
				({ available }) => setCanLipsync(available),
				() => {},
			)
		ask()
		return onPush('providers:changed', ask)
	}, [])
	return canLipsync
}

export function LipsyncSection({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const [refMedia, setRefMedia] = useState('')
	const [audio, setAudio] = useState('')
	const [isSending, setSending] = useState(false)

	const isBusy = isSending || isRunning(node)
	const order = async () => {
		setSending(true)
		await orderLipsync(node.id, { refMedia: refMedia.trim(), audio: audio.trim() })
		setSending(false)
	}
	const fields = [
		{ label: t('node.overlay.lipsync.ref'), value: refMedia, change: setRefMedia },
		{ label: t('node.overlay.lipsync.audio'), value: audio, change: setAudio },
	]
	return (
		<fieldset className="grid gap-1.5">
			<legend className="pb-1.5 text-muted-foreground text-xs">{t('canvas.lipsync')}</legend>
			{fields.map(({ label, value, change }) => (
				<Input
					key={label}
					value={value}
					placeholder={label}
					aria-label={label}
					onChange={(event) => change(event.target.value)}
				/>
			))}
			<Button busy={isBusy} disabled={!refMedia.trim() || !audio.trim()} onClick={() => void order()}>
				{t(isBusy ? 'canvas.generating' : 'canvas.lipsync')}
			</Button>
		</fieldset>
	)
}
