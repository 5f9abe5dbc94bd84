import { type CanvasNode, resultCellRatio, resultCellWidth, resultCount, resultGridSize } from '#shared'
import { nodeById, updateNode, useCamera, useView } from '../store'
import type { CanvasCallbacks } from '../view/callbacks'
import { followPointer } from './followPointer'

const MIN_NODE_SIZE = { width: 80, height: 48 }

type Size = { width: number; height: number }

/** Resizes a node in the document, once a frame, because the node's body may lay itself out by that size. */
export function resizeNode(down: PointerEvent, node: CanvasNode, callbacks: CanvasCallbacks): void {
	if (!callbacks.onUpdateNodeSize) return
	down.preventDefault()
	// Also keeps the size of the container, which grows with the node, because Escape restores both.
	const before = [node, nodeById(node.parentId ?? '')]
	const sizeFor = node.data?.imageUrl || node.data?.aspectRatio ? lockedSize(node) : freeSize(node)
	let resized = false
	useView.setState({ resizedNodeId: node.id })

	followPointer({
		onMove({ clientX, clientY }) {
			resized = true
			const { zoom } = useCamera.getState()
			callbacks.onUpdateNodeSize?.(node.id, sizeFor((clientX - down.clientX) / zoom, (clientY - down.clientY) / zoom))
		},
		onEnd(event) {
			const now = nodeById(node.id)
			if (resized && now) {
				if (event) callbacks.onUpdateNode(node.id, { data: { ...now.data, userSized: true } })
				else for (const one of before) if (one) updateNode(one.id, { width: one.width, height: one.height })
			}
			useView.setState({ resizedNodeId: undefined })
		},
	})
}

const freeSize =
	({ width, height }: CanvasNode) =>
	(dx: number, dy: number): Size => ({
		width: Math.round(Math.max(MIN_NODE_SIZE.width, width + dx)),
		height: Math.round(Math.max(MIN_NODE_SIZE.height, height + dy)),
	})

/** Pictures keep their ratio, also when a node shows several as a grid. */
function lockedSize({ width, height, data = {} }: CanvasNode): (dx: number) => Size {
	const grid = { count: resultCount(data), expanded: Boolean(data.expanded) }
	const ratio = resultCellRatio({ width, height }, grid)
	return (dx) => resultGridSize(Math.max(MIN_NODE_SIZE.width, resultCellWidth(width + dx, grid)), ratio, grid)
}
