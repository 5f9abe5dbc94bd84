import { type CanvasNode, descendantIds } from '#shared'
import { translateStored } from '../../../app/locale'
import { refitParentFrame, refitParentGroup } from '../../groups/fitContainers'
import { placeNode } from '../../groups/placeNode'
import { reparentOnDrop } from '../../groups/reparentOnDrop'
import { type ContainerKind, ungroupNode, wrapSelection } from '../../groups/wrapSelection'
import { drawnArea } from '../../pointer/dropTargets'
import { isContainer, nodeById, setNodes, setSelectedNodeIds, updateNode, useCanvas } from '../../store'
import type { CanvasCallbacks, NodePatch } from '../../view/callbacks'
import { playSound, showToast } from '../feedback'
import { edit } from '../steps'

export function moveNode(id: string, x: number, y: number): void {
	updateNode(id, { x, y })
	setNodes((nodes) => refitParentFrame(nodes, id))
}

export function resizeNode(id: string, size: Pick<NodePatch, 'x' | 'y' | 'width' | 'height'>): void {
	updateNode(id, size)
	setNodes((nodes) => refitParentGroup(refitParentFrame(nodes, id), id))
}

/** Decides which container holds a node that was let go. The whole drag is one step. */
export const endDrag: CanvasCallbacks['onNodeDragEnd'] = (id, framePatch) => {
	const before = nodeById(id)
	if (!before) return
	const { nodes } = useCanvas.getState()
	const isTakenByFrame = framePatch?.parentId !== undefined
	let dropped = reparentOnDrop(nodes, id, isTakenByFrame ? () => undefined : drawnArea)
	const hasJoinedGroup = parentOf(dropped, id)?.type === 'group'
	if (framePatch && !hasJoinedGroup) {
		const { x = before.x, y = before.y, parentId } = framePatch
		dropped = dropped.map((node) => (node.id === id ? placeNode(node, { x, y }, parentId) : node))
		dropped = refitParentFrame(dropped, id)
	}
	edit({ nodes: dropped })
	playSound('drop')

	const parent = parentOf(dropped, id)
	if (parent?.id === parentOf(nodes, id)?.id) return
	if (parent?.type === 'group')
		showToast(translateStored('canvas.toast.joinedGroup', { label: parent.label }), 'success')
	else if (parentOf(nodes, id)?.type === 'group') showToast(translateStored('canvas.toast.leftGroup'))
}

function parentOf(nodes: readonly CanvasNode[], id: string): CanvasNode | undefined {
	const parentId = nodes.find((node) => node.id === id)?.parentId
	return parentId ? nodes.find((node) => node.id === parentId) : undefined
}

export function wrapSelected(kind: ContainerKind): void {
	const { nodes, selectedNodeIds } = useCanvas.getState()
	const wrapped = wrapSelection(nodes, selectedNodeIds, kind)
	if (wrapped.length === nodes.length) return
	edit({ nodes: wrapped })
	setSelectedNodeIds([wrapped.at(-1)!.id])
	showToast(translateStored(kind === 'group' ? 'canvas.toast.wrapGroup' : 'canvas.toast.wrapFrame'), 'success')
}

export function ungroupSelected(): void {
	const { nodes, selectedNodeIds } = useCanvas.getState()
	let left = nodes
	let count = 0
	for (const id of selectedNodeIds) {
		const container = left.find((node) => node.id === id)
		if (!container || !isContainer(container)) continue
		count += descendantIds(left, [id]).size - 1
		left = ungroupNode(left, id).nodes
	}
	if (left === nodes) return
	edit({ nodes: left })
	showToast(translateStored('canvas.toast.ungrouped', { count }))
}
