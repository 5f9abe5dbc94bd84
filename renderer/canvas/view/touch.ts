/*
 * Turns touches into camera changes in three stages: `start` records a grip, either `anchor` for a
 * pan or `pinch` for a zoom, `move` works out the camera from that grip and the current fingers,
 * and `end` drops it. Lifting one of two fingers also ends the gesture, so the other moves nothing
 * until a new touch starts.
 */
import { clampZoom, type Point } from '#shared'
import { setCamera, useCamera, useCanvasBox } from '../store'
import { stopCamera } from './camera'

/** One finger on empty canvas pans. Two fingers zoom, and the canvas point between them stays there. */
export function followTouches(container: HTMLElement, signal: AbortSignal): void {
	// Measured from the start of the pinch, because single steps of less than a hundredth would be rounded away.
	let pinch: { distance: number; zoom: number; held: Point } | undefined
	let anchor: { x: number; y: number } | undefined

	const start = (event: TouchEvent) => {
		const [first, second] = event.touches
		if (!first) return
		stopCamera()
		if (second) {
			const { x, y, zoom } = useCamera.getState()
			const middle = between(first, second)
			const held = { x: (middle.x - x) / zoom, y: (middle.y - y) / zoom }
			pinch = { distance: apart(first, second), zoom, held }
			anchor = undefined
		} else if ((event.target as Element).getAttribute('data-canvas-bg') === 'true') {
			const { x, y } = useCamera.getState()
			// The canvas box's offset can be left out here, because `move` subtracts this same
			// difference again and the offset cancels out.
			anchor = { x: first.clientX - x, y: first.clientY - y }
		}
	}
	const move = (event: TouchEvent) => {
		const [first, second] = event.touches
		if (first && second && pinch) {
			// Fingers that go from 100 to 150 pixels apart at zoom 0.8 ask for 1.2. The position
			// below uses the rounded zoom, or the held point would drift.
			const zoom = Math.round(clampZoom((pinch.zoom * apart(first, second)) / pinch.distance) * 100) / 100
			const middle = between(first, second)
			setCamera({ x: middle.x - pinch.held.x * zoom, y: middle.y - pinch.held.y * zoom, zoom })
		} else if (first && anchor) {
			const { x, y } = anchor
			setCamera((view) => ({ ...view, x: first.clientX - x, y: first.clientY - y }))
		}
	}
	const end = () => {
		pinch = undefined
		anchor = undefined
	}
	container.addEventListener('touchstart', start, { signal, passive: true })
	container.addEventListener('touchmove', move, { signal, passive: true })
	container.addEventListener('touchend', end, { signal })
	container.addEventListener('touchcancel', end, { signal })
}

function between(a: Touch, b: Touch): Point {
	const { left, top } = useCanvasBox.getState()
	return { x: (a.clientX + b.clientX) / 2 - left, y: (a.clientY + b.clientY) / 2 - top }
}

const apart = (a: Touch, b: Touch): number => Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)
