import { useCamera } from './useCamera'
import { useLive } from './useLive'
import { useView } from './useView'

const RESTING_MS = 300

let movedAt = Number.NEGATIVE_INFINITY
for (const store of [useCamera, useLive, useView]) {
	store.subscribe(() => {
		movedAt = performance.now()
	})
}

/**
 * `true` while the user moves the view or something on the canvas, and for `RESTING_MS` after each change of these
 * three stores. Other drawing should wait meanwhile, because both together would make the frame late.
 */
export function isCanvasMoving(): boolean {
	const { isPressed, isPanning, draggedNodeId, resizedNodeId } = useView.getState()
	return isPressed || isPanning || Boolean(draggedNodeId ?? resizedNodeId) || performance.now() - movedAt < RESTING_MS
}
