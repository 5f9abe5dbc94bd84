/** A press on a node that moves less than this still counts as a click. */
export const CLICK_TOLERANCE_PX = 15

interface Gesture {
	/** Called with the latest place of the pointer, not with each event. */
	onMove(event: PointerEvent): void
	/** Without an event the gesture was called off, by Escape or by the system. */
	onEnd(event?: PointerEvent): void
}

/**
 * Follows the pointer through the whole window, and outside it, until the button comes up. The returned function stops
 * this earlier without calling `onEnd`, so that another gesture can take over.
 */
export function followPointer({ onMove, onEnd }: Gesture): () => void {
	const listening = new AbortController()
	const options = { signal: listening.signal, capture: true }
	let latest: PointerEvent | undefined
	let frame = 0

	const draw = () => {
		frame = 0
		if (latest) onMove(latest)
		latest = undefined
	}
	const stop = () => {
		listening.abort()
		cancelAnimationFrame(frame)
	}
	const finish = (event?: PointerEvent) => {
		stop()
		if (event) draw()
		onEnd(event)
	}

	window.addEventListener(
		'pointermove',
		(event) => {
			// The button came up where this page gets no events, such as over a system dialog or an embedded page.
			if (event.buttons === 0) return finish(event)
			latest = event
			frame ||= requestAnimationFrame(draw)
		},
		options,
	)
	window.addEventListener('pointerup', finish, options)
	window.addEventListener('pointercancel', () => finish(), options)
	window.addEventListener(
		'keydown',
		(event) => {
			if (event.key !== 'Escape') return
			// Escape has cancelled the gesture, so it doesn't also clear the selection.
			event.preventDefault()
			finish()
		},
		options,
	)
	return stop
}

/**
 * Captures the pointer until the button comes up, so that nothing on the way is hovered. Drawing what is hovered would
 * slow the gesture down. The final click goes to the pressed element, or to `moved` if that element lies outside it.
 */
export function keepPointer({ target, pointerId }: PointerEvent, moved: Element = document.body): void {
	const pressed = target instanceof Element && moved.contains(target) ? target : moved
	pressed.setPointerCapture(pointerId)
}

export const distance = (a: { clientX: number; clientY: number }, b: { clientX: number; clientY: number }): number =>
	Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)
