import type { CanvasEdge } from '#shared'
import { endBox } from '../edges/endBox'
import { placeEdge } from '../edges/placeEdge'
import { boardIndex, edgeElements, edgesByNode, type LiveDrag, liveBox, nodeElements, useLive } from '../store'

/** Draws a running drag straight onto the moved elements, or puts them where the document has them once it is over. */
export function drawDrag(drag: LiveDrag | undefined): void {
	const moved = drag ?? useLive.getState().drag
	useLive.setState({ drag })
	if (!moved) return

	const { boxes, containerOf } = boardIndex()
	const shift = drag ? `translate(${drag.dx}px, ${drag.dy}px)` : ''
	for (const id of moved.ids) {
		// What lies in a moved container moves with its element.
		if (!moved.ids.has(containerOf.get(id) ?? '')) nodeElements.get(id)?.style.setProperty('transform', shift)
	}
	const frame = moved.frame && boxes.get(moved.frame.id)
	if (frame) {
		const { width, height } = liveBox(frame.node.id, frame)
		const element = nodeElements.get(frame.node.id)
		element?.style.setProperty('width', `${width}px`)
		element?.style.setProperty('height', `${height}px`)
	}
	for (const edge of touchedEdges(moved)) {
		const element = edgeElements.get(edge.id)
		const source = endBox(edge.sourceId)
		const target = endBox(edge.targetId)
		if (element && source && target)
			placeEdge(element, edge, liveBox(edge.sourceId, source), liveBox(edge.targetId, target))
	}
}

function touchedEdges({ ids, frame }: LiveDrag): Set<CanvasEdge> {
	const byNode = edgesByNode()
	const touched = new Set<CanvasEdge>()
	for (const id of frame ? [...ids, frame.id] : ids) for (const edge of byNode.get(id) ?? []) touched.add(edge)
	return touched
}
