import type { CanvasNode } from '#shared'
import { translateStored } from '../../../core/locale'
import { refitParentFrame, refitParentGroup } from '../../groups/fitContainers'
import { placeNode } from '../../groups/placeNode'
import { reparentOnDrop } from '../../groups/reparentOnDrop'
import { drawnArea } from '../../pointer/dropTargets'
import { nodeById, setNodes, updateNode, useCanvas } from '../../store'
import type { CanvasCallbacks, NodePatch } from '../../view/callbacks'
import { playSound, showToast } from '../feedback'
import { edit } from '../steps'

/**
 * The container of the dragged node, as it was before the node was dropped. If that is a frame, `moveNode` may enlarge
 * it to fit the node. `endDrag` restores the frame's old size if the node has left it.
 */
let origin: CanvasNode | undefined

export function moveNode(id: string, x: number, y: number): void {
	origin = parentOf(useCanvas.getState().nodes, id)
	updateNode(id, { x, y })
	setNodes((nodes) => refitParentFrame(nodes, id))
}

export function resizeNode(id: string, size: Pick<NodePatch, 'x' | 'y' | 'width' | 'height'>): void {
	updateNode(id, size)
	setNodes((nodes) => refitParentGroup(refitParentFrame(nodes, id), id))
}

/** Decides which container holds a node that was let go. The whole drag is one step. */
export const endDrag: CanvasCallbacks['onNodeDragEnd'] = (id, framePatch) => {
	const dragged = nodeById(id)
	if (!dragged) return
	const isTakenByFrame = framePatch?.parentId !== undefined
	let nodes = reparentOnDrop(useCanvas.getState().nodes, id, isTakenByFrame ? () => undefined : drawnArea)
	if (framePatch && parentOf(nodes, id)?.type !== 'group') {
		const { x = dragged.x, y = dragged.y, parentId } = framePatch
		nodes = nodes.map((node) => (node.id === id ? placeNode(node, { x, y }, parentId) : node))
		nodes = refitParentFrame(nodes, id)
	}
	const parent = parentOf(nodes, id)
	const left = parent?.id === origin?.id ? undefined : origin
	if (left?.type === 'frame') {
		const { width, height } = left
		nodes = nodes.map((node) => (node.id === left.id ? { ...node, width, height } : node))
	}
	edit({ nodes })
	playSound('drop')

	if (parent?.type === 'group' && parent.id !== origin?.id) {
		showToast(translateStored('canvas.toast.joinedGroup', { label: parent.label }), 'success')
	} else if (left?.type === 'group') showToast(translateStored('canvas.toast.leftGroup'))
}

function parentOf(nodes: readonly CanvasNode[], id: string): CanvasNode | undefined {
	const parentId = nodes.find((node) => node.id === id)?.parentId
	return parentId ? nodes.find((node) => node.id === parentId) : undefined
}
