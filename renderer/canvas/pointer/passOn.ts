import { nodeElements } from '../store'
import { distance, followPointer } from './followPointer'
import { elementUnderEdges } from './hitBoard'

const DRAG_THRESHOLD_PX = 4
/** Systems allow more or less; what comes later counts as a press of its own. */
const DOUBLE_CLICK_MS = 500
export const DOUBLE_CLICK_REACH_PX = 5

/** Lets an event happen to another element than the one under the pointer. */
export const passOn = (event: MouseEvent, target: Element): boolean =>
	target.dispatchEvent(new (event.constructor as typeof MouseEvent)(event.type, event))

/** A click on an edge is the edge's own; a drag belongs to what lies under it. */
export function pressEdge(down: PointerEvent): void {
	const stop = followPointer({
		onMove(event) {
			if (distance(event, down) < DRAG_THRESHOLD_PX) return
			stop()
			const target = elementUnderEdges(down)?.closest('[data-port], [data-resize], [data-node-id], [data-canvas-bg]')
			if (target) passOn(down, target)
		},
		onEnd() {},
	})
}

let first: { click: MouseEvent; target: Element; nodeId: string } | undefined

/** The view is about to be brought onto what was clicked. */
export function rememberClick(click: MouseEvent, nodeId: string): void {
	first = { click, target: click.target as Element, nodeId }
}

/**
 * A click takes its node away from under the pointer, as it brings the view onto it. The second half of a double-click
 * goes to what the first half hit, not to what lies there by then: a neighbour, or a button of the node's own bars.
 */
export function joinDoubleClicks(signal: AbortSignal): void {
	const join = (event: MouseEvent) => {
		if (!first || !event.isTrusted) return
		const { click, nodeId } = first
		const isSecond =
			event.type === 'pointerdown' ? event.timeStamp - click.timeStamp < DOUBLE_CLICK_MS : event.detail > 1
		if (!isSecond || distance(event, click) > DOUBLE_CLICK_REACH_PX) {
			if (event.type === 'click') first = undefined
			return
		}
		// What was painted, or drawn from afar, has other elements by now.
		const node = nodeElements.get(nodeId)
		const target = node?.contains(first.target) ? first.target : node
		if (!target || event.target === target) return
		event.stopImmediatePropagation()
		// The focus stays where it is.
		if (event.type === 'mousedown') event.preventDefault()
		passOn(event, target)
	}
	for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'] as const)
		window.addEventListener(type, join, { signal, capture: true })
}
