import type { CanvasNode } from '#shared'
import { boardIndex, type CanvasState, type ViewState } from '../store'
import type { LodLevel } from './lodLevel'
import { markOf, type NodeMark } from './nodeMark'

/** A node to draw, with its place, its detail and its state. */
export interface NodeView {
	node: CanvasNode
	/** Where the element lies: in its container, or on the canvas itself. */
	x: number
	y: number
	lodLevel: LodLevel
	mark: NodeMark | undefined
	isSelected: boolean
	isFocused: boolean
	isLocked: boolean
	isSearchHit: boolean
}

/** The `NodeView`s by the id of their container. Those on the canvas itself have the key `''`. */
export type NodeViews = ReadonlyMap<string, readonly NodeView[]>

/**
 * Returns the `NodeView`s in the order of the board's nodes, so that elements keep their place in the page while others
 * come and go. The browser would build a moved element anew.
 */
export function nodeViews(
	drawn: ReadonlyMap<string, LodLevel>,
	{ nodes, layers, selectedNodeIds }: Pick<CanvasState, 'nodes' | 'layers' | 'selectedNodeIds'>,
	{ focusedNodeId, searchHits, workingNodeIds }: Pick<ViewState, 'focusedNodeId' | 'searchHits' | 'workingNodeIds'>,
): NodeViews {
	const { boxes, containerOf, order } = boardIndex(nodes)
	const selected = new Set(selectedNodeIds)
	const locked = new Set(layers.filter((layer) => layer.locked).map((layer) => layer.id))

	const views = new Map<string, NodeView[]>()
	for (const id of [...drawn.keys()].sort((a, b) => order.get(a)! - order.get(b)!)) {
		const box = boxes.get(id)
		if (!box) continue
		const { node } = box
		const container = containerOf.get(id)
		const { x, y } = container ? node : box
		const view = {
			node,
			x,
			y,
			lodLevel: drawn.get(id)!,
			mark: markOf(node, workingNodeIds),
			isSelected: selected.has(id),
			isFocused: id === focusedNodeId,
			isLocked: locked.has(node.layerId),
			isSearchHit: searchHits?.has(id) ?? false,
		}
		const siblings = views.get(container ?? '')
		if (siblings) siblings.push(view)
		else views.set(container ?? '', [view])
	}
	return views
}
