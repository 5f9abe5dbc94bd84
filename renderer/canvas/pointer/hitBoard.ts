/*
 * Finds the node or edge under the pointer, whether it has a DOM element or is only painted on the
 * background. A hit on an element is resolved through its data attributes. A hit on the background
 * is converted to a canvas point and tested against the stored boxes and edge paths, skipping
 * whatever has an element of its own.
 */
import { type CanvasEdge, type CanvasNode, isContainer, type Point } from '#shared'
import { edgeGeometry } from '../edges/edgeGeometry'
import { endBox } from '../edges/endBox'
import { boardIndex, edgeElements, nodeById, nodeElements, useCanvas } from '../store'
import { hitTestTopmost, visibility } from '../view/culling'
import { canvasPoint } from './moveCamera'

interface Hit {
	target: EventTarget | null
	clientX: number
	clientY: number
}

/**
 * Counted in canvas units on each side of an edge, so the tested stroke is 16 wide. At zoom 0.5
 * the reach is 4 pixels on the screen.
 */
const EDGE_REACH = 8

export const isBackground = (target: EventTarget | null): boolean =>
	target instanceof Element && target.getAttribute('data-canvas-bg') === 'true'

/** The node under the pointer, also one that is only painted. */
export function nodeAt(hit: Hit): CanvasNode | undefined {
	if (isBackground(hit.target)) return paintedNodeAt(canvasPoint(hit))
	const id = hit.target instanceof Element && hit.target.closest('[data-node-id]')?.getAttribute('data-node-id')
	return id ? nodeById(id) : undefined
}

/** What lies at a point of the window, edges aside. */
export const elementUnderEdges = ({ clientX, clientY }: Pick<Hit, 'clientX' | 'clientY'>): Element | undefined =>
	document.elementsFromPoint(clientX, clientY).find((element) => !element.closest('[data-edge-id]'))

export function edgeAt(hit: Hit): string | undefined {
	if (isBackground(hit.target)) return paintedEdgeAt(canvasPoint(hit))?.id
	const element = hit.target instanceof Element ? hit.target.closest('[data-edge-id]') : undefined
	return element?.getAttribute('data-edge-id') ?? undefined
}

function paintedNodeAt({ x, y }: Point): CanvasNode | undefined {
	const { boxes, containerOf } = boardIndex()
	const { showsNode } = visibility(useCanvas.getState())
	// Containers and the nodes inside them are passed over here, so on the background they count
	// as no hit.
	const isPainted = (node: CanvasNode) =>
		showsNode(node.id) && !nodeElements.has(node.id) && !containerOf.has(node.id) && !isContainer(node)
	return hitTestTopmost([...boxes.values()], x, y, (node) => !isPainted(node))?.node
}

/**
 * Kept between calls, because only its line width matters and nothing is drawn with it.
 */
let ruler: OffscreenCanvasRenderingContext2D | null | undefined

function paintedEdgeAt({ x, y }: Point): CanvasEdge | undefined {
	const canvas = useCanvas.getState()
	const { showsEdge } = visibility(canvas)
	ruler ??= new OffscreenCanvas(1, 1).getContext('2d')
	if (ruler) ruler.lineWidth = 2 * EDGE_REACH
	// Searches from the end, so where two edges cross, the later one in the list is hit.
	return canvas.edges.findLast((edge) => {
		const source = endBox(edge.sourceId)
		const target = endBox(edge.targetId)
		// These cheap checks come first, so that a path is only built for an edge that can be hit.
		if (!source || !target || edgeElements.has(edge.id)) return false
		if (!showsEdge(edge)) return false
		return ruler?.isPointInStroke(new Path2D(edgeGeometry(edge, source, target).hitPath), x, y)
	})
}
