import { type AbsoluteRect, absoluteRects, type CanvasEdge, type CanvasNode, isContainer } from '#shared'
import { useCanvas } from './useCanvas'

export interface BoardIndex extends Nesting {
	/** Every node with its box on the canvas, parents before their children. */
	boxes: Map<string, AbsoluteRect>
}

interface Nesting {
	/** The group or frame that each nested node lies in. A node whose parent is neither lies on the canvas itself. */
	containerOf: Map<string, string>
	/** Each node's position in the board's list. */
	order: Map<string, number>
	/**
	 * The nodes that aren't drawn because they lie in a collapsed group or frame. The value is the id of the outermost
	 * collapsed one around the node.
	 */
	folded: Map<string, string>
	/** The nodes in `folded` that lie in a collapsed frame. Their edges aren't drawn either. */
	foldedByFrame: Set<string>
}

const indexes = new WeakMap<readonly CanvasNode[], BoardIndex>()
const edgeIndexes = new WeakMap<readonly CanvasEdge[], Map<string, CanvasEdge[]>>()

let latest: { nodes: readonly CanvasNode[]; index: BoardIndex } | undefined

/** The boxes and the nesting of a list of nodes. Each list is only worked out once. */
export function boardIndex(nodes: readonly CanvasNode[] = useCanvas.getState().nodes): BoardIndex {
	const known = indexes.get(nodes)
	if (known) return known
	const boxes = absoluteRects(nodes)
	const nesting = latest && isNestedAlike(latest.nodes, nodes) ? latest.index : nestingOf(nodes, boxes)
	const index = { ...nesting, boxes }
	indexes.set(nodes, index)
	latest = { nodes, index }
	return index
}

/** Whether the nesting is the same in both lists, so that it needn't be worked out again. Most changes keep it. */
const isNestedAlike = (before: readonly CanvasNode[], now: readonly CanvasNode[]): boolean =>
	before.length === now.length &&
	now.every((node, position) => {
		const old = before[position]!
		if (node === old) return true
		const { id, type, parentId, collapsed } = node
		return id === old.id && type === old.type && parentId === old.parentId && collapsed === old.collapsed
	})

export const nodeById = (id: string): CanvasNode | undefined => boardIndex().boxes.get(id)?.node

/** Returns one node. Changes of other nodes don't draw the component again. */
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

function nestingOf(nodes: readonly CanvasNode[], boxes: Map<string, AbsoluteRect>): Nesting {
	const containerOf = new Map<string, string>()
	const folded = new Map<string, string>()
	const foldedByFrame = new Set<string>()
	const placed = new Set<string>()
	for (const { node } of boxes.values()) {
		const container = boxes.get(node.parentId ?? '')?.node
		// If two containers are each other's parent, the first one lies on the canvas and holds the second.
		if (container && isContainer(container) && placed.has(container.id)) {
			containerOf.set(node.id, container.id)
			const standIn = folded.get(container.id) ?? (container.collapsed && container.id)
			if (standIn) folded.set(node.id, standIn)
			const isFrameFolded = container.collapsed && container.type === 'frame'
			if (isFrameFolded || foldedByFrame.has(container.id)) foldedByFrame.add(node.id)
		}
		placed.add(node.id)
	}
	return { containerOf, order: new Map(nodes.map((node, position) => [node.id, position])), folded, foldedByFrame }
}

function push<Item>(lists: Map<string, Item[]>, key: string, item: Item): void {
	const list = lists.get(key)
	if (list) list.push(item)
	else lists.set(key, [item])
}
