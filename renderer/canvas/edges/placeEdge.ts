import type { CanvasEdge, Rect } from '#shared'
import { edgeGeometry } from './edgeGeometry'

/** Moves a drawn edge with its nodes, label included, without React. */
export function placeEdge(element: SVGGElement, edge: CanvasEdge, source: Rect, target: Rect): void {
	const { pathStr, midpoint } = edgeGeometry(edge, source, target)
	for (const part of element.children) {
		// This path only takes clicks, so it needn't follow during a drag.
		if (part.matches('.edge-hit')) continue
		if (part instanceof SVGPathElement) part.setAttribute('d', pathStr)
		else part.setAttribute('transform', `translate(${midpoint.x} ${midpoint.y})`)
	}
}
