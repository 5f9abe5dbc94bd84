import { setCamera, useCanvas, useCanvasBox } from '../store'
import { stopCamera, zoomAbout } from './camera'

const ZOOM_IN = 1.1
const ZOOM_OUT = 0.9

/** Zooms about the cursor, with the pan tool only. Lists in a node keep the wheel while they can scroll. */
export function zoomWithWheel(event: WheelEvent): void {
	const container = event.currentTarget as HTMLElement
	if (useCanvas.getState().toolMode !== 'pan' || scrollsItself(event, container)) return
	event.preventDefault()
	stopCamera()
	const { left, top } = useCanvasBox.getState()
	const cursor = { x: event.clientX - left, y: event.clientY - top }
	const factor = event.deltaY < 0 ? ZOOM_IN : ZOOM_OUT
	setCamera((view) => zoomAbout(view, view.zoom * factor, cursor))
}

function scrollsItself({ target, deltaX, deltaY }: WheelEvent, container: HTMLElement): boolean {
	for (let element = target as Element | null; element && element !== container; element = element.parentElement) {
		const { scrollTop, scrollHeight, clientHeight, scrollLeft, scrollWidth, clientWidth } = element
		const down = room(deltaY, scrollTop, scrollHeight - clientHeight)
		const across = room(deltaX, scrollLeft, scrollWidth - clientWidth)
		if (!down && !across) continue
		const { overflowX, overflowY } = getComputedStyle(element)
		if ((down && /auto|scroll/.test(overflowY)) || (across && /auto|scroll/.test(overflowX))) return true
	}
	return false
}

const room = (delta: number, at: number, end: number): boolean => (delta > 0 && at < end - 1) || (delta < 0 && at > 1)
