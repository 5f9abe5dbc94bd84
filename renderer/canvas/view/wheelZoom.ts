import { clampZoom } from '#shared'
import { elementUnderEdges } from '../pointer/hitBoard'
import { setCamera, useCamera, useCanvas, useCanvasBox, zoomAbout } from '../store'
import { stopCamera } from './camera'

const ZOOM_IN = 1.1
const ZOOM_OUT = 0.9
/** What a wheel turns by at once; a trackpad sends many small steps instead. */
const NOTCH_PX = 100
/** Two fingers drawn apart come as a wheel with Ctrl, and ask for about as much zoom as they move. */
const PINCH_GAIN = 10

/** The camera keeps hundredths, and small steps add up to one first. */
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

/** An edge lies in the way of the lists that it runs across. */
function scrollUnderEdge(event: WheelEvent, container: Element): void {
	if (!(event.target as Element).matches('.edge-hit')) return
	scrollerAt(elementUnderEdges(event), event, container)?.scrollBy(event.deltaX, event.deltaY)
}

/** What the wheel scrolls there. */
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
