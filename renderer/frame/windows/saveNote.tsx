/*
 * Keeps one message for all canvases with a failed save. The first failure shows it and starts
 * listening for saved canvases; when the last of them has been saved, both end. The set of ids is
 * shared by the whole page.
 */
import { errorText } from '#shared'
import { useLocale } from '../../core/locale'
import { onPush } from '../../core/pageBridge'
import { endToast, toast } from '../../ui'
import { reportUiError } from '../reportUiError'
import { MendLink } from './MendLink'

const TOAST_ID = 'canvas.save'

const unsavedCanvasIds = new Set<string | null>()
let stopListening = () => {}

/** Tells the user that a canvas couldn't be saved. The message stays until the canvas has been saved. */
export function noteFailedSave(canvasId: string, error: unknown, context: string): void {
	// Later failures only add their id, so a retry that fails again neither reports the error
	// twice nor adds a second listener.
	if (unsavedCanvasIds.size === 0) {
		reportUiError(error, { context })
		toast(<SaveNote why={errorText(error)} />, 'error', { id: TOAST_ID, lasts: true })
		stopListening = onPush('canvas:changed', ({ canvasId }) => hasBeenSaved(canvasId))
	}
	unsavedCanvasIds.add(canvasId)
}

function hasBeenSaved(canvasId: string | null): void {
	// Saves of canvases that aren't in the set change nothing here.
	unsavedCanvasIds.delete(canvasId)
	if (unsavedCanvasIds.size > 0) return
	stopListening()
	endToast(TOAST_ID)
}

function SaveNote({ why }: { why: string }) {
	const { t } = useLocale()
	return (
		<>
			{t('errors.canvasSaveFailed')}
			<br />
			{t('errors.canvasSaveRetried')}
			<MendLink why={why} />
		</>
	)
}
