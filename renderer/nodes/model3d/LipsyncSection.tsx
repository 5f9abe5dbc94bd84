/*
 * Lets the user order a lip sync from a picture or video and a sound. Each `FileField` keeps its
 * own text and hands up only the address, which `order` passes to `orderLipsync` with the node's
 * id. The button stays disabled until both addresses are filled.
 */
import { useEffect, useState } from 'react'
import type { CanvasNode } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { Button, keepFocus } from '../../ui'
import { isRunning } from '../generation/runs'
import { FileField } from './FileField'
import { orderLipsync } from './orderLipsync'

/** Is there a vendor for lip sync? Only plugins add such vendors. */
export function useCanLipsync(): boolean {
	const [canLipsync, setCanLipsync] = useState(false)
	useEffect(() => {
		const ask = () =>
			void ipcClient.gen.lipsync.available.invoke().then(
				({ available }) => setCanLipsync(available),
				() => {},
			)
		// Asks once on mount and again on each push. `onPush` returns what ends the subscription,
		// which the effect uses as its cleanup. A failed request keeps the last answer.
		ask()
		return onPush('providers:changed', ask)
	}, [])
	return canLipsync
}

/**
 * These lists stand outside the component because `FileField` memoizes its files by the identity
 * of `kinds`.
 */
const FACES = ['video', 'image'] as const
const VOICES = ['audio'] as const

export function LipsyncSection({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const [refMedia, setRefMedia] = useState('')
	const [audio, setAudio] = useState('')
	const [isSending, setSending] = useState(false)

	// `isSending` covers the wait for `orderLipsync`, and `isRunning` covers a run that the node
	// itself shows.
	const isBusy = isSending || isRunning(node)
	const order = async () => {
		setSending(true)
		await orderLipsync(node.id, { refMedia, audio })
		setSending(false)
	}
	return (
		<fieldset className="grid gap-1.5">
			<legend className="pb-1.5 text-muted-foreground text-xs">{t('canvas.lipsync')}</legend>
			<FileField label={t('node.overlay.lipsync.ref')} kinds={FACES} onChange={setRefMedia} />
			<FileField label={t('node.overlay.lipsync.audio')} kinds={VOICES} onChange={setAudio} />
			<Button busy={isBusy} disabled={!refMedia || !audio} onMouseDown={keepFocus} onClick={() => void order()}>
				{t(isBusy ? 'canvas.generating' : 'canvas.lipsync')}
			</Button>
		</fieldset>
	)
}
