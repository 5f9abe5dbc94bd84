import type { AbsoluteRect, CanvasEdge, CanvasNode, Layer, Rect, Viewport } from '#shared'
import { type BoardIndex, boardIndex } from '../store'

/** Nodes are drawn so far around the view, in pixels. */
export const CULL_MARGIN_PX = 250

export interface Sides {
	left: number
	right: number
	top: number
	bottom: number
}

export const allAround = (room: number): Sides => ({ left: room, right: room, top: room, bottom: room })

/** The part of the canvas that a view shows, with room on each side in pixels. */
export const shownArea = (
	{ x, y, zoom }: Viewport,
	{ width, height }: { width: number; height: number },
	{ left, right, top, bottom }: Sides,
): Rect => ({
	x: (-left - x) / zoom,
	y: (-top - y) / zoom,
	width: (left + width + right) / zoom,
	height: (top + height + bottom) / zoom,
})

/** Whether a box lies in an area, at least with its edge. */
const touches = (box: Rect, area: Rect): boolean =>
	box.x + box.width >= area.x &&
	box.x <= area.x + area.width &&
	box.y + box.height >= area.y &&
	box.y <= area.y + area.height

export const isRectVisible = (
	box: Rect,
	view: Viewport,
	size: { width: number; height: number },
	margin = CULL_MARGIN_PX,
): boolean => touches(box, shownArea(view, size, allAround(margin)))

/** The last box in the list that holds the point. */
export function hitTestTopmost(
	boxes: readonly AbsoluteRect[],
	x: number,
	y: number,
	reject: (node: CanvasNode) => boolean = () => false,
): AbsoluteRect | undefined {
	return boxes.findLast(
		(box) => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height && !reject(box.node),
	)
}

const hiddenNodes = new WeakMap<BoardIndex, { layers: readonly Layer[]; ids: Set<string> }>()

/** Nodes on hidden layers, and what lies in them. */
export function hiddenNodeIds(nodes: readonly CanvasNode[], layers: readonly Layer[]): ReadonlySet<string> {
	const index = boardIndex(nodes)
	const known = hiddenNodes.get(index)
	if (known?.layers === layers) return known.ids
	const shown = new Set(layers.filter((layer) => layer.visible).map((layer) => layer.id))
	const ids = new Set<string>()
	for (const [id, { node }] of index.boxes) {
		if ((node.layerId && !shown.has(node.layerId)) || ids.has(index.containerOf.get(id) ?? '')) ids.add(id)
	}
	hiddenNodes.set(index, { layers, ids })
	return ids
}

interface DrawableEdge extends Rect {
	edge: CanvasEdge
}

/** All that would be drawn in an endless window. */
export interface Drawables {
	nodes: AbsoluteRect[]
	/** Each with the box around both its nodes: an edge can cross the view while its nodes lie outside. */
	edges: DrawableEdge[]
}

export function drawablesOf(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	layers: readonly Layer[],
): Drawables {
	const { boxes, folded, foldedByFrame } = boardIndex(nodes)
	const hidden = hiddenNodeIds(nodes, layers)
	const endOf = (id: string) => (hidden.has(id) || foldedByFrame.has(id) ? undefined : boxes.get(id))
	return {
		nodes: [...boxes.values()].filter(({ node }) => !hidden.has(node.id) && !folded.has(node.id)),
		edges: edges.flatMap((edge) => {
			const source = endOf(edge.sourceId)
			const target = endOf(edge.targetId)
			return source && target ? { edge, ...around(source, target) } : []
		}),
	}
}

function around(a: Rect, b: Rect): Rect {
	const x = Math.min(a.x, b.x)
	const y = Math.min(a.y, b.y)
	const width = Math.max(a.x + a.width, b.x + b.width) - x
	const height = Math.max(a.y + a.height, b.y + b.height) - y
	return { x, y, width, height }
}

/** What lies in an area, and `kept` nodes and edges wherever they are. */
export function drawnIn(
	area: Rect,
	{ nodes, edges }: Drawables,
	kept: { nodes: ReadonlySet<string>; edges: ReadonlySet<string> },
): { nodeIds: ReadonlySet<string>; edges: CanvasEdge[] } {
	const { containerOf } = boardIndex()
	const nodeIds = new Set<string>()
	const far = new Set<string>()
	for (const box of nodes) {
		const { id } = box.node
		const isNear = touches(box, area)
		if (!isNear && !kept.nodes.has(id)) continue
		if (!isNear) far.add(id)
		// A child can't be drawn without the containers around it.
		for (let at: string | undefined = id; at && !nodeIds.has(at); at = containerOf.get(at)) nodeIds.add(at)
	}
	const isKept = ({ id, sourceId, targetId }: CanvasEdge) =>
		kept.edges.has(id) || far.has(sourceId) || far.has(targetId)
	const near = edges.filter((drawable) => touches(drawable, area) || isKept(drawable.edge))
	return { nodeIds, edges: near.map(({ edge }) => edge) }
}
