import { useLayoutEffect, useRef } from 'react'
import { EdgeLayer } from '../edges/EdgeLayer'
import { NodeLayer } from '../nodes/NodeLayer'
import { useCamera } from '../store'
import { useDrawnBoard } from './useDrawnBoard'

/** Everything that moves with the camera, on one element. Nothing in it reads where the camera stands. */
export function Board() {
	const world = useRef<HTMLDivElement>(null)
	const { nodeIds, edges, lodLevel } = useDrawnBoard()

	useLayoutEffect(() => {
		const place = ({ x, y, zoom }: { x: number; y: number; zoom: number }) =>
			world.current?.style.setProperty('transform', `translate(${x}px, ${y}px) scale(${zoom})`)
		place(useCamera.getState())
		return useCamera.subscribe(place)
	}, [])

	return (
		<div ref={world} className="world">
			<NodeLayer drawn={nodeIds} lodLevel={lodLevel} />
			<EdgeLayer edges={edges} />
		</div>
	)
}
