import type { CanvasNode } from '#shared'
import { nodeById, useCanvas, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { CLICK_TOLERANCE_PX, distance, followPointer, keepPointer } from './followPointer'
import { isBackground } from './hitBoard'
import { panFrom } from './moveCamera'
import { mayConnect } from './refuse'

const PAN_THRESHOLD_PX = 4

/** Whether clicks choose references for a node. */
export const isPicking = (): boolean => useView.getState().refTargetId !== undefined
const stopPicking = (): void => useView.setState({ refTargetId: undefined })

let hasPanned = false

/** While the user picks references, a drag pans the view, and a click on empty canvas ends the picking. */
export function pressWhilePicking(down: PointerEvent): void {
	const isEmpty = isBackground(down.target)
	let pan: ((event: PointerEvent) => void) | undefined
	hasPanned = false
	keepPointer(down)
	followPointer({
		onMove(event) {
			if (!pan && distance(event, down) < (isEmpty ? PAN_THRESHOLD_PX : CLICK_TOLERANCE_PX)) return
			hasPanned = true
			pan ??= panFrom(down)
			pan(event)
		},
		onEnd(event) {
			if (event && isEmpty && !hasPanned) stopPicking()
		},
	})
}

export function pickReference(node: CanvasNode, callbacks: CanvasCallbacks): void {
	if (!hasPanned) addReference(node, callbacks)
}

/**
 * Uses a node that the user has searched for as one end of a wire, if the user is about to draw one. While references
 * are picked, tries to add it as one. With the connect tool, tries to wire the only selected node to it. Returns
 * `false` if neither applies.
 */
export function wireToFoundNode(found: CanvasNode, callbacks: CanvasCallbacks): boolean {
	if (isPicking()) {
		addReference(found, callbacks)
		return true
	}
	const { toolMode, selectedNodeIds, edges } = useCanvas.getState()
	const source = toolMode === 'connect' && selectedNodeIds.length === 1 && nodeById(selectedNodeIds[0]!)
	if (!source || source === found) return false
	if (mayConnect(source, found, edges, 'canvas.connect.directionRefuse')) callbacks.onAddEdge(source.id, found.id)
	return true
}

/**
 * Wires a node into the one that references are picked for. The picking goes on, so that the user can pick several in a
 * row. A click on the target node itself ends it.
 */
function addReference(node: CanvasNode, callbacks: CanvasCallbacks): void {
	const target = nodeById(useView.getState().refTargetId ?? '')
	if (!target) return
	if (node === target) stopPicking()
	else if (mayConnect(node, target, useCanvas.getState().edges, 'canvas.connect.defaultRefuse'))
		callbacks.onAddEdge(node.id, target.id)
}
