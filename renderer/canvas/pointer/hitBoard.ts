import type { CanvasEdge, CanvasNode, Point } from '#shared'
import { edgeGeometry } from '../edges/edgeGeometry'
import { boardIndex, edgeElements, isContainer, nodeById, nodeElements, useCanvas } from '../store'
import { drawablesOf, hitTestTopmost } from '../view/culling'
import { canvasPoint } from './moveCamera'

interface Hit {
	target: EventTarget | null
	clientX: number
	clientY: number
}

const EDGE_REACH = 8

export const isBackground = (target: EventTarget | null): boolean =>
	target instanceof Element && target.getAttribute('data-canvas-bg') === 'true'

/** The node under the pointer, also one that is only painted. */
export function nodeAt(hit: Hit): CanvasNode | undefined {
	if (isBackground(hit.target)) return paintedNodeAt(canvasPoint(hit))
	const id = hit.target instanceof Element && hit.target.closest('[data-node-id]')?.getAttribute('data-node-id')
	return id ? nodeById(id) : undefined
}

export function edgeAt(hit: Hit): string | undefined {
	if (isBackground(hit.target)) return paintedEdgeAt(canvasPoint(hit))?.id
	const element = hit.target instanceof Element ? hit.target.closest('[data-edge-id]') : undefined
	return element?.getAttribute('data-edge-id') ?? undefined
}

const drawables = () => {
	const { nodes, edges, layers } = useCanvas.getState()
	return drawablesOf(nodes, edges, layers)
}

function paintedNodeAt({ x, y }: Point): CanvasNode | undefined {
	const { containerOf } = boardIndex()
	const hasNoPicture = (node: CanvasNode) => nodeElements.has(node.id) || containerOf.has(node.id) || isContainer(node)
	return hitTestTopmost(drawables().nodes, x, y, hasNoPicture)?.node
}

let ruler: OffscreenCanvasRenderingContext2D | null | undefined

function paintedEdgeAt(point: Point): CanvasEdge | undefined {
	const { boxes } = boardIndex()
	ruler ??= new OffscreenCanvas(1, 1).getContext('2d')
	if (!ruler) return undefined
	ruler.lineWidth = 2 * EDGE_REACH
	for (const { edge } of drawables().edges) {
		if (edgeElements.has(edge.id)) continue
		const { hitPath } = edgeGeometry(edge, boxes.get(edge.sourceId)!, boxes.get(edge.targetId)!)
		if (ruler.isPointInStroke(new Path2D(hitPath), point.x, point.y)) return edge
	}
	return undefined
}
