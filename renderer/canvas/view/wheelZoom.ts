import { clampZoom } from '#shared'
import { elementUnderEdges } from '../pointer/hitBoard'
import { setCamera, useCamera, useCanvas, useCanvasBox, zoomAbout } from '../store'
import { stopCamera } from './camera'

const ZOOM_IN = 1.1
const ZOOM_OUT = 0.9
/** The delta of one notch of a mouse wheel. A trackpad sends many small steps instead. */
const NOTCH_PX = 100
/** A pinch on a trackpad arrives as a wheel event with Ctrl. This factor makes the zoom keep up with the fingers. */
const PINCH_GAIN = 10

/**
 * The zoom that was asked for, and what the camera has made of it. The camera rounds to hundredths, so smaller steps
 * add up here first.
 */
let asked = { zoom: 1, shown: 1 }

/** Zooms about the cursor, with the pan tool only. Lists in a node keep the wheel while they can scroll. */
export function zoomWithWheel(event: WheelEvent): void {
	const container = event.currentTarget as HTMLElement
	const isPanTool = useCanvas.getState().toolMode === 'pan'
	if (!isPanTool) scrollUnderEdge(event, container)
	if (!isPanTool || scrollerAt(event.target as Element, event, container)) return
	event.preventDefault()
	stopCamera()
	const { left, top } = useCanvasBox.getState()
	const cursor = { x: event.clientX - left, y: event.clientY - top }
	const shown = useCamera.getState().zoom
	const zoom = clampZoom((asked.shown === shown ? asked.zoom : shown) * factorOf(event))
	setCamera((view) => zoomAbout(view, zoom, cursor))
	asked = { zoom, shown: useCamera.getState().zoom }
}

function factorOf({ deltaX, deltaY, ctrlKey }: WheelEvent): number {
	const way = Math.abs(deltaY || deltaX) * (ctrlKey ? PINCH_GAIN : 1)
	return (deltaY < 0 ? ZOOM_IN : ZOOM_OUT) ** Math.min(1, way / NOTCH_PX)
}

/** Scrolls a list that an edge runs across, because the edge receives the wheel event in its place. */
function scrollUnderEdge(event: WheelEvent, container: Element): void {
	if (!(event.target as Element).matches('.edge-hit')) return
	scrollerAt(elementUnderEdges(event), event, container)?.scrollBy(event.deltaX, event.deltaY)
}

/** The innermost element around `place` that the wheel event can scroll. */
function scrollerAt(place: Element | undefined, { deltaX, deltaY }: WheelEvent, container: Element) {
	for (let element = place ?? null; element && element !== container; element = element.parentElement) {
		const { scrollTop, scrollHeight, clientHeight, scrollLeft, scrollWidth, clientWidth } = element
		const down = room(deltaY, scrollTop, scrollHeight - clientHeight)
		const across = room(deltaX, scrollLeft, scrollWidth - clientWidth)
		if (!down && !across) continue
		const { overflowX, overflowY } = getComputedStyle(element)
		if ((down && /auto|scroll/.test(overflowY)) || (across && /auto|scroll/.test(overflowX))) return element
	}
	return undefined
}

const room = (delta: number, at: number, end: number): boolean => (delta > 0 && at < end - 1) || (delta < 0 && at > 1)
