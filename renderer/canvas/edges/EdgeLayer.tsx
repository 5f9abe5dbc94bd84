import { memo, useCallback, useMemo, useRef } from 'react'
import type { CanvasEdge } from '#shared'
import { DEFAULT_EDGE_COLOR } from '../defaultColors'
import { boardIndex, useCanvas, useView } from '../store'
import { ConnectPreview } from './ConnectPreview'
import { EdgeRasterLayer } from './EdgeRasterLayer'
import { EdgeView } from './EdgeView'
import { endBox } from './endBox'
import { useMovingDashes } from './useMovingDashes'

/**
 * With more edges in the layer, the dashes of animated edges stand still. Moving them repaints the board all the time,
 * which makes the app crawl without a graphics card.
 */
const MAX_FLOWING = 30

/**
 * With more edges in the layer, animated edges are drawn as solid lines. Dashed ones take ten times as long to paint,
 * so with 1600 of them each change of the board took seconds.
 */
const MAX_DASHED = 200

interface EdgeLayerProps {
	edges: readonly CanvasEdge[]
	painted: readonly CanvasEdge[]
}

/** This layer lies over the nodes. Only the edges in it take the pointer. */
export const EdgeLayer = memo(function EdgeLayer({ edges, painted }: EdgeLayerProps) {
	const nodes = useCanvas((canvas) => canvas.nodes)
	const layers = useCanvas((canvas) => canvas.layers)
	const selectedId = useCanvas((canvas) => canvas.selectedEdgeId)
	const editedId = useView((view) => view.editedEdgeId)
	const { boxes } = boardIndex(nodes)
	const layer = useRef<SVGSVGElement>(null)
	useMovingDashes(layer, edges.length <= MAX_FLOWING && edges.some((edge) => edge.animated))

	const layerColors = useMemo(() => new Map(layers.map((layer) => [layer.id, layer.color])), [layers])
	const colorOf = useCallback(
		({ color, sourceId }: CanvasEdge) =>
			color || layerColors.get(boxes.get(sourceId)?.node.layerId ?? '') || DEFAULT_EDGE_COLOR,
		[boxes, layerColors],
	)
	return (
		<>
			<EdgeRasterLayer edges={painted} colorOf={colorOf} />
			<svg ref={layer} className="edge-layer" data-dashes={edges.length <= MAX_DASHED || undefined} aria-hidden>
				{edges.map((edge) => {
					const source = endBox(edge.sourceId, nodes)
					const target = endBox(edge.targetId, nodes)
					if (!source || !target) return null
					return (
						<EdgeView
							key={edge.id}
							edge={edge}
							source={source}
							target={target}
							color={colorOf(edge)}
							isSelected={edge.id === selectedId}
							isEdited={edge.id === editedId}
						/>
					)
				})}
				<ConnectPreview />
			</svg>
		</>
	)
})
