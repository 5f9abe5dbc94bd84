import { type AbsoluteRect, absoluteRects, type CanvasEdge, type CanvasNode } from '#shared'
import { useCanvas } from './useCanvas'

export interface BoardIndex {
	/** Every node with its box on the canvas, parents before their children. */
	boxes: Map<string, AbsoluteRect>
	/** What groups and frames hold, in board order. A node whose parent is neither lies on the canvas itself. */
	inside: Map<string, CanvasNode[]>
	containerOf: Map<string, string>
	/** Each node's position in the board's list. */
	order: Map<string, number>
	/** What lies in a collapsed frame or group, at any depth: it is not drawn. */
	folded: Set<string>
	/** The part of it that a frame folds away: its edges are not drawn either. */
	foldedByFrame: Set<string>
}

const indexes = new WeakMap<readonly CanvasNode[], BoardIndex>()
const edgeIndexes = new WeakMap<readonly CanvasEdge[], Map<string, CanvasEdge[]>>()

export const isContainer = (node: CanvasNode): boolean => node.type === 'group' || node.type === 'frame'

/** Worked out once for each list of nodes, whoever asks. */
export function boardIndex(nodes: readonly CanvasNode[] = useCanvas.getState().nodes): BoardIndex {
	const known = indexes.get(nodes)
	if (known) return known
	const index = buildIndex(nodes)
	indexes.set(nodes, index)
	return index
}

export const nodeById = (id: string): CanvasNode | undefined => boardIndex().boxes.get(id)?.node

/** One node, drawn again only when that node changed. */
export const useNode = (id: string): CanvasNode | undefined =>
	useCanvas((canvas) => boardIndex(canvas.nodes).boxes.get(id)?.node)

/** The edges that touch each node. */
export function edgesByNode(edges: readonly CanvasEdge[] = useCanvas.getState().edges): Map<string, CanvasEdge[]> {
	const known = edgeIndexes.get(edges)
	if (known) return known
	const index = new Map<string, CanvasEdge[]>()
	for (const edge of edges) for (const id of new Set([edge.sourceId, edge.targetId])) push(index, id, edge)
	edgeIndexes.set(edges, index)
	return index
}

function buildIndex(nodes: readonly CanvasNode[]): BoardIndex {
	const boxes = absoluteRects(nodes)
	const inside = new Map<string, CanvasNode[]>()
	const containerOf = new Map<string, string>()
	const order = new Map(nodes.map((node, position) => [node.id, position]))
	const placed = new Set<string>()
	for (const { node } of boxes.values()) {
		placed.add(node.id)
		const parent = boxes.get(node.parentId ?? '')?.node
		// Of two containers that are each other's parent, the one placed first holds the other.
		if (!parent || parent === node || !isContainer(parent) || !placed.has(parent.id)) continue
		push(inside, parent.id, node)
		containerOf.set(node.id, parent.id)
	}
	const folded = new Set<string>()
	const foldedByFrame = new Set<string>()
	for (const id of boxes.keys()) {
		const container = boxes.get(containerOf.get(id) ?? '')?.node
		if (!container) continue
		if (container.collapsed || folded.has(container.id)) folded.add(id)
		if ((container.collapsed && container.type === 'frame') || foldedByFrame.has(container.id)) foldedByFrame.add(id)
	}
	return { boxes, inside, containerOf, order, folded, foldedByFrame }
}

function push<Item>(lists: Map<string, Item[]>, key: string, item: Item): void {
	const list = lists.get(key)
	if (list) list.push(item)
	else lists.set(key, [item])
}
