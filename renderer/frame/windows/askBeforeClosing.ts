import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { confirm } from '../../ui'
import { closeRoleWindow } from './closeRoleWindow'

/**
 * Asks the user before the window closes while files are still being uploaded to a bucket. `mayStay` in
 * `windowManager.ts` decides which windows wait for the answer.
 */
export function askBeforeClosing(): () => void {
	const underWay = new Set<string>()
	const stopHearing = ipcClient.storage.transfers.subscribe((event) => {
		if (event.kind === 'queued') underWay.add(event.uploadId)
		if (event.kind === 'done' || event.kind === 'error' || event.kind === 'cancelled') underWay.delete(event.uploadId)
	})
	let isAsking = false
	const ask = async () => {
		if (isAsking) return
		isAsking = true
		const isSure = await confirm({
			title: translateStored('closing.title'),
			message: translateStored('closing.note'),
			confirmLabel: translateStored('closing.confirm'),
			cancelLabel: translateStored('closing.cancel'),
			danger: true,
		})
		isAsking = false
		if (isSure) closeRoleWindow()
	}
	const onLeaving = (event: BeforeUnloadEvent) => {
		if (underWay.size === 0) return
		event.preventDefault()
		// The app may close the window anyway. The page then ends before this timeout, so the question never appears.
		setTimeout(ask)
	}
	window.addEventListener('beforeunload', onLeaving)
	return () => {
		stopHearing()
		window.removeEventListener('beforeunload', onLeaving)
	}
}
