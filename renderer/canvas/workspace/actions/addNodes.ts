import { absoluteRects, type CanvasNode, isContainer, type NodeData, newNodeId, newTimedId, type Point } from '#shared'
import { translateStored } from '../../../core/locale'
import { connectionRuleOf } from '../../connections/connectionRules'
import { DEFAULT_EDGE_COLOR } from '../../defaultColors'
import { createNode, getBuiltinUi } from '../../registry/nodeRegistry'
import { typeDisplayName } from '../../registry/typeNames'
import { findFreeSlot, moveBelow } from '../../schemas/findFreeSlot'
import { normalizeNode } from '../../schemas/normalizeNode'
import { PALETTE_NODE_TYPES, type PaletteKind } from '../../schemas/paletteNodeTypes'
import {
	boardIndex,
	nodeById,
	nodeElements,
	setSelectedNodeIds,
	useCanvas,
	useView,
	type WiredBoard,
} from '../../store'
import { isInSight, uncoverNode, uncoverNodes } from '../../view/camera'
import { showToast } from '../feedback'
import { amendWith, edit } from '../steps'
import { freeCentre, layerForNewNodes, newEdge } from './place'

const NEXT_STEP_GAP = 120

/**
 * A selection that `quickAddNode` doesn't wire to the next new node, because it is a node that was just added and isn't
 * used yet. `undefined` once the user types, or presses something in that node.
 */
let untouched: readonly string[] | undefined

function showAdded(node: CanvasNode): void {
	if (getBuiltinUi(node.type)?.isBlank(node)) uncoverNode(node.id)
	else {
		setSelectedNodeIds([node.id])
		uncoverNodes([node.id])
	}
	useView.setState({ writingNodeId: node.id })
	untouched = useCanvas.getState().selectedNodeIds
	const touching = new AbortController()
	const touch = ({ type, target }: Event) => {
		const isAtNode =
			target instanceof Element &&
			(nodeElements.get(node.id)?.contains(target) || target.closest('.above-node, .below-node'))
		// A press elsewhere doesn't count, because it may be on the way to adding the next node.
		if (type === 'pointerdown' && !isAtNode) return
		untouched = undefined
		touching.abort()
	}
	for (const type of ['input', 'pointerdown']) addEventListener(type, touch, { capture: true, signal: touching.signal })
}

/**
 * Creates a node. Without a `place` it lies beside `source` if that is in sight, or else where `freeCentre` finds room.
 */
function newNode(kind: string, place?: Point, source?: CanvasNode): CanvasNode {
	const type = PALETTE_NODE_TYPES[kind as PaletteKind] ?? kind
	const made = createNode(type, newTimedId('node'), place ?? { x: 0, y: 0 })
	const node = normalizeNode({ ...made, layerId: layerForNewNodes() })
	if (place) return node
	const box = source && boardIndex().boxes.get(source.id)
	const free = box && isInSight(box) ? findFreeSlot(box, node, useCanvas.getState().nodes) : freeCentre(node)
	return { ...node, ...free }
}

/** Whether a place lies on the source node, so that a new node there would hide it. */
function isOn(source: CanvasNode | undefined, { x, y }: Point): boolean {
	const box = source && !isContainer(source) && boardIndex().boxes.get(source.id)
	return Boolean(box && x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height)
}

/** Adds a node of a palette kind. A single selected node is wired into it, unless the selection is `untouched`. */
export function quickAddNode(kind: string, x?: number, y?: number): string {
	const { nodes, edges, selectedNodeIds } = useCanvas.getState()
	const isWired = selectedNodeIds.length === 1 && selectedNodeIds !== untouched
	const source = isWired ? nodeById(selectedNodeIds[0]!) : undefined
	const place = x === undefined || y === undefined || isOn(source, { x, y }) ? undefined : { x, y }
	const node = newNode(kind, place, source)
	const wire = source && {
		...newEdge({ sourceId: source.id, targetId: node.id, color: source.color ?? '' }),
		id: newTimedId('edge'),
	}
	edit({ nodes: [...nodes, node], ...(wire && { edges: [...edges, wire] }) })
	showAdded(node)
	return node.id
}

/** Adds a node where `freeCentre` finds room, and wires no other node into it. */
export function addNodeAtCentre(kind: PaletteKind): void {
	const node = newNode(kind)
	edit({ nodes: [...useCanvas.getState().nodes, node] })
	showAdded(node)
}

/** Why a node can't be continued with another one. */
export function extensionRefusal({ label, type }: CanvasNode): string | undefined {
	if (connectionRuleOf(type).allowOutput) return undefined
	return translateStored('canvas.toast.cantExtend', { label, type: typeDisplayName(type) })
}

const NEXT_MARKS = /^(?:Next:|下一步：)\s*/

/** Adds a node to the right of `source`, and wires `source` into it. */
export function addNextStep(source: CanvasNode, description = translateStored('canvas.nextStep.description')): void {
	const refusal = extensionRefusal(source)
	if (refusal) {
		showToast(refusal, 'error')
		return
	}
	const box = boardIndex().boxes.get(source.id) ?? source
	const { width, height, layerId, color, icon } = source
	const beside = { x: box.x + width + NEXT_STEP_GAP, y: box.y, width, height }
	const id = newNodeId()
	const next = {
		id,
		type: source.type === 'start' ? 'process' : source.type,
		label: translateStored('canvas.nextStep.label', { label: source.label.replace(NEXT_MARKS, '') }),
		description,
		...beside,
		...moveBelow(beside, box, useCanvas.getState().nodes),
		layerId,
		color,
		icon,
		data: {},
	}
	edit(withWired(useCanvas.getState(), source, next))
	setSelectedNodeIds([id])
	showToast(translateStored('canvas.toast.extended'), 'success')
}

/**
 * Adds a node with this data beside its source, as one undo step. Used for pictures and films that the user sends from
 * a storyboard to the canvas. Returns the new node's id.
 */
export function spawnResultNode(sourceId: string, type: string, data: NodeData): string | undefined {
	const board = withResultNode(useCanvas.getState(), sourceId, type, () => ({ data }))
	if (board) edit(board)
	return board?.nodes.at(-1)?.id
}

/**
 * Puts a result that has arrived into a new node beside its maker. Undo never takes it away. Returns the new node's id.
 */
export function addResultNode(
	sourceId: string,
	type: string,
	describe: (template: CanvasNode) => Partial<CanvasNode>,
): string | undefined {
	const board = withResultNode(useCanvas.getState(), sourceId, type, describe)
	if (board) amendWith(board.nodes.at(-1)!, board.edges.at(-1)!)
	return board?.nodes.at(-1)?.id
}

/** The board with a new node beside another one and the wire between them, each as the last of its list. */
export function withResultNode(
	board: WiredBoard,
	sourceId: string,
	type: string,
	describe: (template: CanvasNode) => Partial<CanvasNode>,
): WiredBoard | undefined {
	const source = absoluteRects(board.nodes).get(sourceId)
	if (!source) return undefined
	const template = createNode(type, newNodeId(), { x: 0, y: 0 })
	const made = describe(template)
	const node = { ...template, ...made, layerId: source.node.layerId, data: { ...template.data, ...made.data } }
	return withWired(board, source.node, normalizeNode({ ...node, ...findFreeSlot(source, node, board.nodes) }))
}

function withWired({ nodes, edges }: WiredBoard, source: CanvasNode, node: CanvasNode): WiredBoard {
	const wire = newEdge({ sourceId: source.id, targetId: node.id, color: source.color || DEFAULT_EDGE_COLOR })
	return { nodes: [...nodes, node], edges: [...edges, wire] }
}
