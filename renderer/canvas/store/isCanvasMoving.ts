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

/** Somebody moves the view or what lies on it. Whatever else could be drawn waits: both in one frame would be late. */
export const isCanvasMoving = (): boolean => performance.now() - movedAt < RESTING_MS
