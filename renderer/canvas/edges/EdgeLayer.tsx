import { useMemo } from 'react'
import type { CanvasEdge } from '#shared'
import { boardIndex, useCanvas } from '../store'
import { ConnectPreview } from './ConnectPreview'
import { EdgeView } from './EdgeView'

/** Lies over the nodes; only the edges in it take the pointer. */
export function EdgeLayer({ edges }: { edges: readonly CanvasEdge[] }) {
	const { boxes } = boardIndex(useCanvas((canvas) => canvas.nodes))
	const layers = useCanvas((canvas) => canvas.layers)
	const colors = useMemo(() => new Map(layers.map((layer) => [layer.id, layer.color])), [layers])
	return (
		<svg className="edge-layer" aria-hidden>
			{edges.map((edge) => {
				const source = boxes.get(edge.sourceId)
				const target = boxes.get(edge.targetId)
				if (!source || !target) return null
				const layerColor = colors.get(source.node.layerId)
				return <EdgeView key={edge.id} edge={edge} source={source} target={target} layerColor={layerColor} />
			})}
			<ConnectPreview />
		</svg>
	)
}
