import { endToast, toast } from '../../ui'
import { translateStored } from '../locale'
import { onPush } from '../pageBridge'
import { reportUiError } from '../reportUiError'

const TOAST_ID = 'canvas.save'

const unsavedCanvasIds = new Set<string>()
let stopListening = () => {}

/** Says that a canvas could not be saved, for as long as that is so: the main process goes on trying. */
export function noteFailedSave(canvasId: string, error: unknown, context: string): void {
	if (unsavedCanvasIds.size === 0) {
		reportUiError(error, { context })
		const lines = [translateStored('errors.canvasSaveFailed'), translateStored('errors.canvasSaveRetried')]
		toast(lines.join('\n'), 'error', { id: TOAST_ID, lasts: true })
		stopListening = onPush('canvas:changed', ({ canvasId }) => hasBeenSaved(canvasId))
	}
	unsavedCanvasIds.add(canvasId)
}

function hasBeenSaved(canvasId: string | null): void {
	if (canvasId) unsavedCanvasIds.delete(canvasId)
	if (unsavedCanvasIds.size > 0) return
	stopListening()
	endToast(TOAST_ID)
}
