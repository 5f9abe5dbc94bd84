/*
 * Measures the element once at the start, then again when it resizes or the window resizes or
 * scrolls, until `signal` aborts.
 */
import { useCanvasBox } from '../store'

/** Keeps the canvas's place in the window known, so that no gesture has to measure it. */
export function trackCanvasBox(element: HTMLElement, signal: AbortSignal): void {
	const measure = () => {
		const { left, top } = element.getBoundingClientRect()
		const width = element.clientWidth || window.innerWidth
		const height = element.clientHeight || window.innerHeight
		const before = useCanvasBox.getState()
		// A new object would notify subscribers even with equal numbers, and `trailCamera` chooses
		// its nodes again on each notice.
		if (left === before.left && top === before.top && width === before.width && height === before.height) return
		useCanvasBox.setState({ left, top, width, height })
	}
	measure()
	const observer = new ResizeObserver(measure)
	observer.observe(element)
	signal.addEventListener('abort', () => observer.disconnect())
	window.addEventListener('resize', measure, { signal })
	window.addEventListener('scroll', measure, { signal, capture: true })
}
