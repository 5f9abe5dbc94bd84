import { type CanvasNode, newEdgeId, newNodeId } from '#shared'
import { translateStored } from '../../../core/locale'
import { setSelectedNodeIds, useCanvas } from '../../store'
import { showToast } from '../feedback'
import { edit } from '../steps'

const SHIFT = 24
const SINGLE_SHIFT = 40

/** Copies the selected nodes with the edges between them. Members of a copied container go into its copy. */
export function duplicateSelection(): void {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const selected = new Set(selectedNodeIds)
	const originals = nodes.filter((node) => selected.has(node.id))
	if (originals.length === 0) return

	const copyIds = new Map(originals.map((node) => [node.id, newNodeId()]))
	const copies = originals.map((node): CanvasNode => {
		const copy = { ...node, id: copyIds.get(node.id)!, data: { ...node.data } }
		const parentId = copyIds.get(node.parentId ?? '')
		return parentId ? { ...copy, parentId } : { ...copy, x: node.x + SHIFT, y: node.y + SHIFT }
	})
	const wires = edges.flatMap((edge) => {
		const [sourceId, targetId] = [copyIds.get(edge.sourceId), copyIds.get(edge.targetId)]
		return sourceId && targetId ? [{ ...edge, id: newEdgeId(), sourceId, targetId }] : []
	})
	edit({ nodes: [...nodes, ...copies], edges: [...edges, ...wires] })
	setSelectedNodeIds([...copyIds.values()])
	const count = copies.length
	const message =
		count === 1
			? translateStored('canvas.toast.duplicatedOne')
			: translateStored('canvas.toast.duplicatedMany', { count })
	showToast(message, 'success')
}

export function duplicateNode(node: CanvasNode): void {
	const place = { x: node.x + SINGLE_SHIFT, y: node.y + SINGLE_SHIFT }
	const label = translateStored('canvas.duplicate.name', { label: node.label })
	const copy = { ...structuredClone(node), ...place, id: newNodeId(), label }
	edit({ nodes: [...useCanvas.getState().nodes, copy] })
	setSelectedNodeIds([copy.id])
	showToast(translateStored('canvas.toast.duplicatedNode'), 'success')
}
