import { clampZoom } from '#shared'
import { setCamera, useCamera } from '../store'
import { stopCamera } from './camera'

/** One finger on empty canvas pans, two fingers zoom. */
export function followTouches(container: HTMLElement, signal: AbortSignal): void {
	// Measured from the start of the pinch: steps of less than a hundredth would be rounded away one by one.
	let pinch: { distance: number; zoom: number } | undefined
	let anchor: { x: number; y: number } | undefined

	const start = (event: TouchEvent) => {
		const [first, second] = event.touches
		if (!first) return
		stopCamera()
		if (second) {
			pinch = { distance: apart(first, second), zoom: useCamera.getState().zoom }
			anchor = undefined
		} else if ((event.target as Element).getAttribute('data-canvas-bg') === 'true') {
			const { x, y } = useCamera.getState()
			anchor = { x: first.clientX - x, y: first.clientY - y }
		}
	}
	const move = (event: TouchEvent) => {
		const [first, second] = event.touches
		if (first && second && pinch) {
			const zoom = clampZoom((pinch.zoom * apart(first, second)) / pinch.distance)
			setCamera((view) => ({ ...view, zoom: Math.round(zoom * 100) / 100 }))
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

const apart = (a: Touch, b: Touch): number => Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)
