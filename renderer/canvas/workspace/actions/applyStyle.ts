import { type CanvasEdge, type CanvasNode, newNodeId, type Point } from '#shared'
import { translateStored } from '../../../app/locale'
import { hasWiredStyle, validateConnection } from '../../connections/validateConnection'
import { seenNodeAt } from '../../pointer/dropTargets'
import { createNode } from '../../registry/nodeRegistry'
import { moveBelow } from '../../schemas/findFreeSlot'
import { normalizeNode } from '../../schemas/normalizeNode'
import { boardIndex, nodeById, setSelectedNodeIds, useCanvas } from '../../store'
import { decodeStyleDrag, type StylePreset, styleNodeData } from '../../styles/stylePreset'
import { playSound, showToast } from '../feedback'
import { edit } from '../steps'
import { layerForNewNodes, newEdge, viewCentre } from './place'

const GAP = 60

/** A preset dropped on the canvas becomes a style node, wired to the node under it. */
export function dropStylePreset(text: string, x: number, y: number): void {
	const preset = decodeStyleDrag(text)
	if (!preset) return
	const target = seenNodeAt({ x, y }, (node) => node.type === 'style')
	addStyleNode(preset, target, { x, y })
	playSound('drop')
}

/** Gives a style to the node that the library was opened for, or else to the one selected node. */
export function applyStylePreset(preset: StylePreset, openedForId?: string): void {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const selectedId = selectedNodeIds.length === 1 ? selectedNodeIds[0] : undefined
	const target = nodeById(openedForId ?? selectedId ?? '')
	const wired = edges.flatMap((edge) => (edge.targetId === target?.id ? (nodeById(edge.sourceId) ?? []) : []))
	const styleNode = target?.type === 'style' ? target : wired.find((node) => node.type === 'style')
	if (!target || !styleNode) {
		addStyleNode(preset, target)
		return
	}
	const data = { ...styleNode.data, ...styleNodeData(preset, styleNode.data?.useCoverAsRef as boolean | undefined) }
	edit({ nodes: nodes.map((node) => (node === styleNode ? { ...node, data } : node)) })
	const { name } = preset
	const message =
		styleNode === target
			? translateStored('canvas.toast.styleSwapped', { name })
			: translateStored('canvas.toast.styleTargetSwapped', { target: target.label, name })
	showToast(message, 'success')
}

/** Adds a style node left of its target, around a point, or in the middle of the view. */
function addStyleNode(preset: StylePreset, target?: CanvasNode, point: Point = viewCentre()): void {
	const { nodes, edges } = useCanvas.getState()
	const template = createNode('style', newNodeId(), { x: 0, y: 0 })
	const box = target && boardIndex().boxes.get(target.id)
	const { width, height } = template
	const place = box
		? moveBelow({ x: box.x - width - GAP, y: box.y, width, height }, box, nodes)
		: { x: point.x - width / 2, y: point.y - height / 2 }
	const node = normalizeNode({
		...template,
		...place,
		label: preset.name,
		description: preset.description ?? template.description,
		layerId: target?.layerId || layerForNewNodes(),
		data: { ...template.data, ...styleNodeData(preset) },
	})
	const wiring = wire(preset, node, target)
	edit({ nodes: [...nodes, node], edges: wiring.edge ? [...edges, wiring.edge] : edges })
	setSelectedNodeIds([node.id])
	showToast(wiring.message, wiring.edge || !target ? 'success' : 'warning')
}

function wire(preset: StylePreset, node: CanvasNode, target?: CanvasNode): { edge?: CanvasEdge; message: string } {
	const names = { preset: preset.name, target: target?.label ?? '' }
	if (!target) return { message: translateStored('canvas.toast.styleAdded', { preset: preset.name }) }
	const { nodes, edges } = useCanvas.getState()
	if (hasWiredStyle(target.id, nodes, edges)) return { message: translateStored('canvas.toast.styleBlocked', names) }
	const check = validateConnection(node, target, edges)
	if (!check.valid) {
		return { message: check.reason || translateStored('canvas.toast.styleAddedFallback', { preset: preset.name }) }
	}
	return {
		edge: newEdge({ sourceId: node.id, targetId: target.id, color: node.color || '#ec4899' }),
		message: translateStored('canvas.toast.styleWired', names),
	}
}
