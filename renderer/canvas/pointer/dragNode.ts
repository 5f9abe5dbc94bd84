import { type CanvasNode, descendantIds } from '#shared'
import { childrenOf, fitFrameToChildren } from '../groups/fitContainers'
import { type LiveDrag, nodeById, nodeElements, useCanvas, useLive, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { focus } from '../view/camera'
import { isPromptHalfWritten } from '../view/holdKeyboard'
import { drawDrag } from './drawDrag'
import { frameDrop } from './dropTargets'
import { distance, followPointer, keepPointer } from './followPointer'
import { canvasPoint } from './moveCamera'

/** A shorter move is a click with an unsteady hand. */
const DRAG_THRESHOLD_PX = 3

/** Moves a node on the screen. The document only changes when the node is dropped. */
export function dragNode(down: PointerEvent, node: CanvasNode, callbacks: CanvasCallbacks): void {
	const grabbed = canvasPoint(down)
	const ids = descendantIds(useCanvas.getState().nodes, [node.id])
	// If this press selects the node, its bars may open over it. The captured pointer still clicks the node.
	keepPointer(down)
	useView.setState({ draggedNodeId: node.id })

	followPointer({
		onMove(event) {
			if (!useLive.getState().drag) {
				if (distance(event, down) < DRAG_THRESHOLD_PX) return
				// Closes the node's bars, because they may lie over the node where it is dropped, and would take the next
				// press. They stay if the user is writing there.
				if (!isPromptHalfWritten()) focus(undefined)
				keepPointer(down, nodeElements.get(node.id))
			}
			const at = canvasPoint(event)
			const dx = Math.round(node.x + at.x - grabbed.x) - node.x
			const dy = Math.round(node.y + at.y - grabbed.y) - node.y
			drawDrag({ ids, dx, dy, frame: grownFrame(node, dx, dy) })
		},
		onEnd(event) {
			const { drag } = useLive.getState()
			useView.setState({ draggedNodeId: undefined })
			if (!drag) return
			if (event && canStillMove(node.id)) {
				callbacks.onUpdateNodePosition(node.id, node.x + drag.dx, node.y + drag.dy)
				callbacks.onNodeDragEnd(node.id, frameDrop(node.id, canvasPoint(event)))
			}
			drawDrag(undefined)
		},
	})
}

function canStillMove(id: string): boolean {
	const node = nodeById(id)
	return node !== undefined && !isLocked(node)
}

export const isLocked = ({ layerId }: CanvasNode): boolean =>
	useCanvas.getState().layers.some((layer) => layer.id === layerId && layer.locked)

function grownFrame(node: CanvasNode, dx: number, dy: number): LiveDrag['frame'] {
	const frame = nodeById(node.parentId ?? '')
	if (frame?.type !== 'frame') return undefined
	const children = childrenOf(useCanvas.getState().nodes, frame.id)
	const moved = children.map((child) => (child.id === node.id ? { ...child, x: node.x + dx, y: node.y + dy } : child))
	const box = fitFrameToChildren(frame, moved)
	return box && { id: frame.id, width: box.width, height: box.height }
}
