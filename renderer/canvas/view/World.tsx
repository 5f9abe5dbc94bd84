import { useEffect, useLayoutEffect, useRef } from 'react'
import type { Viewport } from '#shared'
import { EdgeLayer } from '../edges/EdgeLayer'
import { NodeLayer } from '../nodes/NodeLayer'
import { useCamera } from '../store'
import { Backdrop } from './Backdrop'
import { trailCamera } from './drawnView'
import { useDrawnBoard } from './useDrawnBoard'

/** The nodes, the edges and the backdrop. The camera moves them all at once, by the style of this one element. */
export function World() {
	const world = useRef<HTMLDivElement>(null)
	const { nodes, edges, painted, isFilling } = useDrawnBoard()

	useEffect(trailCamera, [])
	useLayoutEffect(() => {
		const place = ({ x, y, zoom }: Viewport) =>
			world.current?.style.setProperty('transform', `translate(${x}px, ${y}px) scale(${zoom})`)
		place(useCamera.getState())
		return useCamera.subscribe(place)
	}, [])

	return (
		<div ref={world} className="world">
			<Backdrop isNeeded={isFilling} />
			<NodeLayer drawn={nodes} painted={painted.nodes} />
			<EdgeLayer edges={edges} painted={painted.edges} />
		</div>
	)
}
