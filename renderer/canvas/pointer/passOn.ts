import { nodeElements } from '../store'
import { distance, followPointer } from './followPointer'
import { elementUnderEdges } from './hitBoard'

const DRAG_THRESHOLD_PX = 4
/** A press that comes later is no part of a double-click. The system's own limit may be shorter or longer. */
const DOUBLE_CLICK_MS = 500
export const DOUBLE_CLICK_REACH_PX = 5

/** Sends a copy of an event to another element than the one under the pointer. */
export const passOn = (event: MouseEvent, target: Element): boolean =>
	target.dispatchEvent(new (event.constructor as typeof MouseEvent)(event.type, event))

/** Leaves a click to the edge, but passes a drag on to what lies under the edge. */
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

/** Stores what a click has hit, for `joinDoubleClicks`. Call it before the view is brought onto the clicked node. */
export function rememberClick(click: MouseEvent, nodeId: string): void {
	first = { click, target: click.target as Element, nodeId }
}

/**
 * Sends the second half of a double-click to the element that the first half hit. The first click brings the view onto
 * its node, so something else may lie under the pointer by then: a neighbour, or a button of the node's own bars.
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
		// If the view was zoomed far out at the first click, the node may have got new elements since.
		const node = nodeElements.get(nodeId)
		const target = node?.contains(first.target) ? first.target : node
		if (!target || event.target === target) return
		event.stopImmediatePropagation()
		// Keeps the browser from moving the focus.
		if (event.type === 'mousedown') event.preventDefault()
		passOn(event, target)
	}
	for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'] as const)
		window.addEventListener(type, join, { signal, capture: true })
}
