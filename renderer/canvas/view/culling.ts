import type { AbsoluteRect, CanvasEdge, CanvasNode, Layer, Rect, Viewport } from '#shared'
import { type BoardIndex, boardIndex, type CanvasState } from '../store'

/** How far around the view nodes are drawn, in pixels. */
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

/** Whether a box overlaps an area, or touches its edge. */
const touches = (box: Rect, area: Rect): boolean =>
	box.x + box.width >= area.x &&
	box.x <= area.x + area.width &&
	box.y + box.height >= area.y &&
	box.y <= area.y + area.height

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

/** The nodes on layers that aren't shown, and what lies in these nodes. */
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

/** The parts of a board that decide which nodes and edges can be seen. */
export type Document = Pick<CanvasState, 'nodes' | 'edges' | 'layers'>

/** Tells whether a node, or an edge, is drawn once the view is near it. */
export function visibility({ nodes, layers }: Document) {
	const { folded, foldedByFrame } = boardIndex(nodes)
	const hidden = hiddenNodeIds(nodes, layers)
	return {
		showsNode: (id: string) => !hidden.has(id) && !folded.has(id),
		showsEdge({ sourceId, targetId }: CanvasEdge): boolean {
			const isSeen = (id: string) => !hidden.has(id) && !foldedByFrame.has(id)
			const placeOf = (id: string) => folded.get(id) ?? id
			return isSeen(sourceId) && isSeen(targetId) && placeOf(sourceId) !== placeOf(targetId)
		},
	}
}

/** The collapsed containers that a node lies in, the inner ones first. */
export function foldedAround(id: string): string[] {
	const { boxes, containerOf } = boardIndex()
	const around: string[] = []
	for (let at = containerOf.get(id); at; at = containerOf.get(at)) if (boxes.get(at)?.node.collapsed) around.push(at)
	return around
}

/** What lies in an area, and `kept` nodes and edges wherever they are. */
export function drawnIn(
	area: Rect,
	document: Document,
	kept: { nodes: ReadonlySet<string>; edges: ReadonlySet<string> },
): { nodeIds: ReadonlySet<string>; edges: CanvasEdge[] } {
	const { boxes, containerOf } = boardIndex(document.nodes)
	const { showsNode, showsEdge } = visibility(document)
	const nodeIds = new Set<string>()
	for (const [id, box] of boxes) {
		if (!(touches(box, area) || kept.nodes.has(id)) || !showsNode(id)) continue
		// A child can't be drawn without the containers around it.
		for (let at: string | undefined = id; at && !nodeIds.has(at); at = containerOf.get(at)) nodeIds.add(at)
	}
	const edges = document.edges.filter((edge) => {
		const { id, sourceId, targetId } = edge
		const source = boxes.get(sourceId)
		const target = boxes.get(targetId)
		if (!source || !target) return false
		const isNear = nodeIds.has(sourceId) || nodeIds.has(targetId) || crosses(source, target, area) || kept.edges.has(id)
		return isNear && showsEdge(edge)
	})
	return { nodeIds, edges }
}

/** Whether an edge may cross an area. Both of its nodes may lie outside, so the box around the two is compared. */
const crosses = (a: Rect, b: Rect, area: Rect): boolean =>
	Math.max(a.x + a.width, b.x + b.width) >= area.x &&
	Math.min(a.x, b.x) <= area.x + area.width &&
	Math.max(a.y + a.height, b.y + b.height) >= area.y &&
	Math.min(a.y, b.y) <= area.y + area.height
