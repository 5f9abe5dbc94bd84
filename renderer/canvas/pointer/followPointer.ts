/** A pointer that strayed no further has clicked. */
export const CLICK_TOLERANCE_PX = 15

interface Gesture {
	/** Once a frame, with the latest place of the pointer. */
	onMove(event: PointerEvent): void
	/** Without an event the gesture was called off, by Escape or by the system. */
	onEnd(event?: PointerEvent): void
}

/**
 * Follows the pointer through the whole window, and outside it, until the button comes up. Answers how to leave it to
 * another gesture before that.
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
			// The button came up where nobody told us: over a system dialog, or a page that had the pointer.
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
			// The key has done its work: what is selected stays so.
			event.preventDefault()
			finish()
		},
		options,
	)
	return stop
}

/**
 * Nothing that lies on the way is hovered until the button comes up: each time that would cost more than a frame of the
 * gesture. The click that it ends with goes to what was pressed, or to `moved` if that was not there yet.
 */
export function keepPointer({ target, pointerId }: PointerEvent, moved: Element = document.body): void {
	const pressed = target instanceof Element && moved.contains(target) ? target : moved
	pressed.setPointerCapture(pointerId)
}

export const distance = (a: { clientX: number; clientY: number }, b: { clientX: number; clientY: number }): number =>
	Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY)
