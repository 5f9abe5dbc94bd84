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
 * Somebody has the view in hand, or what lies on it. Whatever else could be drawn waits: both in one frame would be late.
 */
export function isCanvasMoving(): boolean {
	const { isPressed, isPanning, draggedNodeId, resizedNodeId } = useView.getState()
	return isPressed || isPanning || Boolean(draggedNodeId ?? resizedNodeId) || performance.now() - movedAt < RESTING_MS
}
