import { type NodeData, removeNodesCascade, sameJson } from '#shared'
import { translateStored } from '../../../core/locale'
import { confirm } from '../../../ui'
import { nodeById, setEdges, setSelectedEdgeId, setSelectedNodeIds, updateNode, useCanvas } from '../../store'
import type { EdgePatch, NodePatch } from '../../view/callbacks'
import { playSound, showToast } from '../feedback'
import { isInField } from '../keyOwner'
import { edit, recordMore, recordStep } from '../steps'

/** Changes a node as one undo step. Does nothing if the node was deleted. */
export function changeNode(id: string, patch: NodePatch): void {
	if (!nodeById(id)) return
	updateNode(id, patch)
	recordStep()
}

/** Changes a node for its body or overlay. Successive changes of the same keys, such as typed letters, are one step. */
export function changeNodeInPlace(id: string, patch: NodePatch): void {
	const before = nodeById(id)
	if (!before) return
	const changed = [...changedKeys(before, patch), ...changedKeys(before.data ?? {}, patch.data ?? {})]
	updateNode(id, patch)
	if (changed.length > 0) recordMore([id, ...changed].join())
}

const changedKeys = (before: object, patch: object): string[] =>
	Object.entries(patch).flatMap(([key, value]) => (sameJson(value, before[key as keyof typeof before]) ? [] : [key]))

/**
 * Changes a node for a plugin. While the user is in a field, successive changes of the same keys are one undo step. Equal
 * values are no change, or a plugin that writes whenever the board has changed would never end.
 */
export function changeNodeForPlugin(id: string, patch: NodePatch): void {
	if (changedKeys(nodeById(id) ?? {}, patch).length === 0) return
	if (isInField()) changeNodeInPlace(id, patch)
	else changeNode(id, patch)
}

/** Changes some keys in the latest data of a node, and keeps the others. Also works after an `await`. */
export const changeNodeData = (id: string, changes: NodeData): void =>
	changeNode(id, { data: { ...nodeById(id)?.data, ...changes } })

/** Changes an edge without an undo step, such as while its label is being typed. */
export const updateEdge = (id: string, patch: EdgePatch): void =>
	setEdges((edges) => edges.map((edge) => (edge.id === id ? { ...edge, ...patch } : edge)))

export function changeEdge(id: string, patch: EdgePatch): void {
	updateEdge(id, patch)
	recordStep()
}

export function labelEdge(id: string, patch: EdgePatch): void {
	changeEdge(id, patch)
	showToast(translateStored('canvas.toast.edgeLabelUpdated'), 'success')
}

/** Deletes nodes with all that lies in them and every edge that touches them. */
function deleteNodes(ids: readonly string[]): void {
	const { nodes, edges } = useCanvas.getState()
	const left = removeNodesCascade(nodes, edges, ids)
	const leftIds = new Set(left.nodes.map((node) => node.id))
	edit(left)
	setSelectedNodeIds((selected) => selected.filter((id) => leftIds.has(id)))
	playSound('delete')
}

export function deleteNode(id: string): void {
	deleteNodes([id])
	showToast(translateStored('canvas.toast.deleteNode'))
}

export function deleteEdge(id: string): void {
	edit({ edges: useCanvas.getState().edges.filter((edge) => edge.id !== id) })
	setSelectedEdgeId(undefined)
	playSound('delete')
}

/** The selected nodes, or else the selected edge. */
export function deleteSelection(): void {
	const { nodes, edges, selectedNodeIds, selectedEdgeId } = useCanvas.getState()
	if (nodes.some((node) => selectedNodeIds.includes(node.id))) {
		deleteNodes(selectedNodeIds)
		showToast(translateStored('canvas.toast.deleteSelected'))
	} else if (edges.some((edge) => edge.id === selectedEdgeId)) {
		deleteEdge(selectedEdgeId!)
		showToast(translateStored('canvas.toast.deleteEdge'))
	}
}

export async function clearCanvas(): Promise<void> {
	const title = translateStored('canvas.confirm.clearCanvas')
	if (!(await confirm({ title, confirmLabel: translateStored('toolbar.clear.tooltip') }))) return
	edit({ nodes: [], edges: [] })
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	showToast(translateStored('canvas.toast.cleared'), 'warning')
}
