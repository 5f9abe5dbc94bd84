import { create } from 'zustand'
import type { Rect, Viewport } from '#shared'
import { useCamera, useCanvasBox } from '../store'
import { allAround, CULL_MARGIN_PX, shownArea } from './culling'

/** A moving view takes so much more with it where it is going, and so has to choose less often. */
const AHEAD_PX = 300
/** New nodes need a frame or two to appear. */
const LEAD_PX = 60
const MAX_STRETCH = 1.5
const REST_MS = 120

export interface DrawnView {
	/** The part of the canvas whose nodes are drawn. */
	area: Rect
	zoom: number
	/** What the hand is doing to it; nothing once it rests. */
	motion?: 'pan' | 'zoom'
}

/**
 * What the drawn nodes were chosen for. It trails the camera: choosing again costs more than a frame of panning should,
 * and the margin around the view hides the lag.
 */
export const useDrawnView = create<DrawnView>()(() => atRest())

export function trailCamera(): () => void {
	let resting: ReturnType<typeof setTimeout> | undefined
	const rest = () => useDrawnView.setState(atRest())
	const stops = [
		useCamera.subscribe((view, before) => {
			clearTimeout(resting)
			resting = setTimeout(rest, REST_MS)
			if (isOutgrown(useDrawnView.getState(), view)) useDrawnView.setState(onTheWay(view, before))
		}),
		useCanvasBox.subscribe(rest),
	]
	rest()
	return () => {
		clearTimeout(resting)
		for (const stop of stops) stop()
	}
}

function atRest(): DrawnView {
	const view = useCamera.getState()
	return {
		area: shownArea(view, useCanvasBox.getState(), allAround(CULL_MARGIN_PX)),
		zoom: view.zoom,
		motion: undefined,
	}
}

function onTheWay(view: Viewport, before: Viewport): DrawnView {
	const motion = view.zoom === before.zoom ? 'pan' : 'zoom'
	const room = (isAhead: boolean) => CULL_MARGIN_PX + (motion === 'pan' && isAhead ? AHEAD_PX : 0)
	const sides = {
		left: room(view.x > before.x),
		right: room(view.x < before.x),
		top: room(view.y > before.y),
		bottom: room(view.y < before.y),
	}
	return { area: shownArea(view, useCanvasBox.getState(), sides), zoom: view.zoom, motion }
}

/** Whether the view is about to show places that were not chosen for, or shows them much larger. */
function isOutgrown({ area, zoom }: DrawnView, view: Viewport): boolean {
	const seen = shownArea(view, useCanvasBox.getState(), allAround(LEAD_PX))
	return (
		seen.x < area.x ||
		seen.y < area.y ||
		seen.x + seen.width > area.x + area.width ||
		seen.y + seen.height > area.y + area.height ||
		view.zoom > zoom * MAX_STRETCH
	)
}
