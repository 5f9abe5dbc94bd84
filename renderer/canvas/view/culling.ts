import type { AbsoluteRect, CanvasEdge, CanvasNode, Layer, Rect, Viewport } from '#shared'
import { type BoardIndex, boardIndex } from '../store'

export const CULL_MARGIN_PX = 250

type Size = { width: number; height: number }

export function isRectVisible(box: Rect, view: Viewport, size: Size, margin = CULL_MARGIN_PX): boolean {
	const left = box.x * view.zoom + view.x
	const top = box.y * view.zoom + view.y
	return (
		left + box.width * view.zoom >= -margin &&
		left <= size.width + margin &&
		top + box.height * view.zoom >= -margin &&
		top <= size.height + margin
	)
}

/** An edge can cross the view between two nodes that lie outside it. */
export function isEdgeVisible(source: Rect, target: Rect, view: Viewport, size: Size, margin?: number): boolean {
	const x = Math.min(source.x, target.x)
	const y = Math.min(source.y, target.y)
	const width = Math.max(source.x + source.width, target.x + target.width) - x
	const height = Math.max(source.y + source.height, target.y + target.height) - y
	return isRectVisible({ x, y, width, height }, view, size, margin)
}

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

export interface Scene {
	nodes: readonly CanvasNode[]
	layers: readonly Layer[]
	view: Viewport
	size: Size
}

/** What lies in or near the view, and `kept` nodes wherever they are, each with the containers around it. */
export function drawnNodeIds({ nodes, layers, view, size }: Scene, kept: ReadonlySet<string>): ReadonlySet<string> {
	const { boxes, containerOf, folded } = boardIndex(nodes)
	const hidden = hiddenNodeIds(nodes, layers)
	const drawn = new Set<string>()
	for (const [id, box] of boxes) {
		if (hidden.has(id) || folded.has(id) || !(kept.has(id) || isRectVisible(box, view, size))) continue
		for (let at: string | undefined = id; at && !drawn.has(at); at = containerOf.get(at)) drawn.add(at)
	}
	return drawn
}

export function drawnEdges(
	edges: readonly CanvasEdge[],
	{ nodes, layers, view, size }: Scene,
	drawnNodes: ReadonlySet<string>,
	kept: ReadonlySet<string>,
): CanvasEdge[] {
	const { boxes, foldedByFrame } = boardIndex(nodes)
	const hidden = hiddenNodeIds(nodes, layers)
	return edges.filter((edge) => {
		const source = boxes.get(edge.sourceId)
		const target = boxes.get(edge.targetId)
		if (!source || !target) return false
		if ([edge.sourceId, edge.targetId].some((id) => hidden.has(id) || foldedByFrame.has(id))) return false
		if (kept.has(edge.id) || drawnNodes.has(edge.sourceId) || drawnNodes.has(edge.targetId)) return true
		return isEdgeVisible(source, target, view, size)
	})
}
