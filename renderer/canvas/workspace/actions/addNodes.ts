import { absoluteRects, type CanvasNode, newNodeId, newTimedId } from '#shared'
import { translateStored } from '../../../app/locale'
import { connectionRuleOf } from '../../connections/connectionRules'
import { DEFAULT_EDGE_COLOR } from '../../defaultColors'
import { createNode } from '../../registry/nodeRegistry'
import { typeDisplayName } from '../../registry/typeNames'
import { findFreeSlot } from '../../schemas/findFreeSlot'
import { normalizeNode } from '../../schemas/normalizeNode'
import { PALETTE_NODE_TYPES, type PaletteKind } from '../../schemas/paletteNodeTypes'
import { boardIndex, nodeById, setSelectedNodeIds, useCanvas } from '../../store'
import { showToast } from '../feedback'
import { edit } from '../steps'
import { layerForNewNodes, newEdge } from './place'

const NEXT_STEP_GAP = 120

/** Adds a node of a palette kind; a single selected node is wired into it. */
export function quickAddNode(kind: string, x: number, y: number): string {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const type = PALETTE_NODE_TYPES[kind as PaletteKind] ?? kind
	const node = normalizeNode({ ...createNode(type, newTimedId('node'), { x, y }), layerId: layerForNewNodes() })
	const source = selectedNodeIds.length === 1 ? nodeById(selectedNodeIds[0]!) : undefined
	const wire = source && {
		...newEdge({ sourceId: source.id, targetId: node.id, color: source.color ?? '' }),
		id: newTimedId('edge'),
	}
	edit({ nodes: [...nodes, node], ...(wire && { edges: [...edges, wire] }) })
	return node.id
}

/** Why a node can't be continued with another one. */
export function extensionRefusal({ label, type }: CanvasNode): string | undefined {
	if (connectionRuleOf(type).allowOutput) return undefined
	return translateStored('canvas.toast.cantExtend', { label, type: typeDisplayName(type) })
}

const NEXT_MARKS = /^(?:Next:|下一步：)\s*/

/** Continues a node with another of its type, to its right. */
export function addNextStep(source: CanvasNode, description = translateStored('canvas.nextStep.description')): void {
	const refusal = extensionRefusal(source)
	if (refusal) {
		showToast(refusal, 'error')
		return
	}
	const { x, y } = boardIndex().boxes.get(source.id) ?? source
	const { width, height, layerId, color, icon } = source
	addWired(source, {
		id: newNodeId(),
		type: source.type === 'start' ? 'process' : source.type,
		label: translateStored('canvas.nextStep.label', { label: source.label.replace(NEXT_MARKS, '') }),
		description,
		x: x + width + NEXT_STEP_GAP,
		y,
		width,
		height,
		layerId,
		color,
		icon,
		data: {},
	})
	showToast(translateStored('canvas.toast.extended'), 'success')
}

/** Puts what a node generated into a node of its own beside it. */
export function spawnResultNode(sourceId: string, type: string, data: Record<string, unknown>): void {
	const { nodes } = useCanvas.getState()
	const source = absoluteRects(nodes).get(sourceId)
	if (!source) return
	const template = createNode(type, newNodeId(), { x: 0, y: 0 })
	const slot = findFreeSlot(source, { width: template.width, height: template.height }, nodes)
	const { layerId } = source.node
	addWired(source.node, normalizeNode({ ...template, ...slot, layerId, data: { ...template.data, ...data } }))
}

function addWired(source: CanvasNode, node: CanvasNode): void {
	const { nodes, edges } = useCanvas.getState()
	const wire = newEdge({ sourceId: source.id, targetId: node.id, color: source.color || DEFAULT_EDGE_COLOR })
	edit({ nodes: [...nodes, node], edges: [...edges, wire] })
	setSelectedNodeIds([node.id])
}
