import { create } from 'zustand'
import type { Rect, Viewport } from '#shared'
import { useCamera, useCanvasBox } from '../store'
import { allAround, CULL_MARGIN_PX, shownArea } from './culling'

/** A moving view draws this much more on the side that it moves towards, so that nodes are chosen less often. */
const AHEAD_PX = 300
/**
 * When the view comes this near to the edge of `area`, the nodes to draw are chosen again. New nodes take some frames
 * to appear, so this happens before they come into view.
 */
const LEAD_PX = 60
const REST_MS = 120

export interface DrawnView {
	/** The part of the canvas whose nodes are drawn. */
	area: Rect
	zoom: number
	/** The nodes were chosen while the view was moving, and are chosen again once it rests. */
	isMoving: boolean
}

/**
 * The view that the drawn nodes were chosen for. It lags behind the camera, because choosing again costs more than a
 * frame of panning should. The margin around the view hides the lag. During a zoom no nodes are chosen, and the
 * backdrop shows the board.
 */
export const useDrawnView = create<DrawnView>()(() => atRest())

let motion: 'pan' | 'zoom' | undefined
export const isViewMoving = (): boolean => motion !== undefined

export function trailCamera(): () => void {
	let resting: ReturnType<typeof setTimeout> | undefined
	let frame = 0
	const rest = () => {
		motion = undefined
		useDrawnView.setState(atRest())
	}
	const stops = [
		useCamera.subscribe((view, before) => {
			clearTimeout(resting)
			cancelAnimationFrame(frame)
			resting = setTimeout(() => {
				frame = requestAnimationFrame(rest)
			}, REST_MS)
			// A zoom also moves the view, and in some frames does only that, so it counts as a zoom until the view rests.
			motion = motion === 'zoom' || view.zoom !== before.zoom ? 'zoom' : 'pan'
			if (motion === 'pan' && !covers(useDrawnView.getState().area, view)) useDrawnView.setState(onTheWay(view, before))
		}),
		useCanvasBox.subscribe(rest),
	]
	rest()
	return () => {
		clearTimeout(resting)
		cancelAnimationFrame(frame)
		for (const stop of stops) stop()
	}
}

function atRest(): DrawnView {
	const view = useCamera.getState()
	const area = shownArea(view, useCanvasBox.getState(), allAround(CULL_MARGIN_PX))
	return { area, zoom: view.zoom, isMoving: false }
}

function onTheWay(view: Viewport, before: Viewport): DrawnView {
	const room = (isAhead: boolean) => CULL_MARGIN_PX + (isAhead ? AHEAD_PX : 0)
	const sides = {
		left: room(view.x > before.x),
		right: room(view.x < before.x),
		top: room(view.y > before.y),
		bottom: room(view.y < before.y),
	}
	return { area: shownArea(view, useCanvasBox.getState(), sides), zoom: view.zoom, isMoving: true }
}

/** Whether an area holds all that a view shows and is about to show. */
export function covers(area: Rect, view: Viewport): boolean {
	const seen = shownArea(view, useCanvasBox.getState(), allAround(LEAD_PX))
	return (
		seen.x >= area.x &&
		seen.y >= area.y &&
		seen.x + seen.width <= area.x + area.width &&
		seen.y + seen.height <= area.y + area.height
	)
}
