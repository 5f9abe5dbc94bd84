/*
 * Draws the line that follows the pointer while a connection is being dragged. The effect finds
 * the start once for each value of `connecting`, and the pointer handler then writes the path's
 * `d` attribute directly, so a move causes no render.
 */
import { useEffect, useRef } from 'react'
import { type Point, portAnchor } from '#shared'
import { oppositeOf } from '../pointer/dragConnection'
import { canvasPoint } from '../pointer/moveCamera'
import { boardIndex, useView } from '../store'
import { edgeCurvePath } from './edgeGeometry'

/** The dashed line from a port to the pointer. */
export function ConnectPreview() {
	const from = useView((view) => view.connecting)
	const path = useRef<SVGPathElement>(null)

	useEffect(() => {
		// Without a drag, or if the node has no box, nothing follows the pointer.
		const box = from && boardIndex().boxes.get(from.nodeId)
		if (!box) return
		const start = portAnchor(box, from.port)
		const draw = (end: Point) =>
			path.current?.setAttribute('d', edgeCurvePath(start, end, from.port, oppositeOf(from.port)))
		const follow = (event: PointerEvent) => draw(canvasPoint(event))
		window.addEventListener('pointermove', follow)
		return () => window.removeEventListener('pointermove', follow)
	}, [from])

	return from && <path ref={path} className="connect-preview" />
}
