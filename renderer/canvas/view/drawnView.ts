import { create } from 'zustand'
import type { Viewport } from '#shared'
import { useCamera, useCanvasBox } from '../store'
import { CULL_MARGIN_PX } from './culling'

const REST_MS = 120
const MAX_STRETCH = 1.5
/** How near the view may come to the end of what is drawn: new nodes take a few frames to appear. */
const REACH_PX = CULL_MARGIN_PX - 100

/**
 * The view that the drawn nodes were chosen for. It trails the camera: choosing again costs more than a frame of
 * panning should, and the margin around the view hides the lag.
 */
export const useDrawnView = create<Viewport>()(() => useCamera.getState())

export function trailCamera(): () => void {
	let resting: ReturnType<typeof setTimeout> | undefined
	const catchUp = () => useDrawnView.setState(useCamera.getState())
	const stops = [
		useCamera.subscribe((view) => {
			clearTimeout(resting)
			if (isOutgrown(useDrawnView.getState(), view)) catchUp()
			else resting = setTimeout(catchUp, REST_MS)
		}),
		useCanvasBox.subscribe(catchUp),
	]
	catchUp()
	return () => {
		clearTimeout(resting)
		for (const stop of stops) stop()
	}
}

/** Whether the view shows places that were not chosen for, or shows them much larger. */
function isOutgrown(chosen: Viewport, { x, y, zoom }: Viewport): boolean {
	const scale = chosen.zoom / zoom
	const { width, height } = useCanvasBox.getState()
	const left = chosen.x - x * scale
	const top = chosen.y - y * scale
	return (
		left < -REACH_PX ||
		top < -REACH_PX ||
		left + width * scale > width + REACH_PX ||
		top + height * scale > height + REACH_PX ||
		scale < 1 / MAX_STRETCH
	)
}
