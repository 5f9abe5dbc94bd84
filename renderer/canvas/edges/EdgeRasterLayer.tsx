import { memo, useMemo } from 'react'
import { boundsOf, type CanvasEdge } from '#shared'
import { Raster } from '../Raster'
import { addEdge, pathFor } from '../view/boardPaths'
import { useDrawnView } from '../view/drawnView'
import { edgeEnds, MAX_SWING } from './edgeGeometry'
import { endBox } from './endBox'

/** The least width of a line on the screen. Thinner lines would fade away. */
const MIN_LINE_PX = 0.6

interface EdgeRasterLayerProps {
	edges: readonly CanvasEdge[]
	colorOf(edge: CanvasEdge): string
}

/** Paints the edges of a board that is zoomed far out, because there may be thousands of them. */
export const EdgeRasterLayer = memo(function EdgeRasterLayer({ edges, colorOf }: EdgeRasterLayerProps) {
	const zoom = useDrawnView((view) => view.zoom)
	const painting = useMemo(() => {
		const bounds = boundsOf(
			edges.flatMap(({ sourceId, targetId }) => [sourceId, targetId]).flatMap((id) => endBox(id) ?? []),
		)
		if (!bounds) return undefined
		const paint = (surface: CanvasRenderingContext2D) => {
			surface.lineWidth = Math.max(2, MIN_LINE_PX / zoom)
			for (const [color, path] of pathsByColor(edges, colorOf)) {
				surface.strokeStyle = color
				surface.stroke(path)
			}
		}
		return { bounds, overhang: MAX_SWING, paint }
	}, [edges, colorOf, zoom])
	return <Raster painting={painting} sharpness={0.5} />
})

function pathsByColor(edges: readonly CanvasEdge[], colorOf: (edge: CanvasEdge) => string): Map<string, Path2D> {
	const paths = new Map<string, Path2D>()
	for (const edge of edges) {
		const source = endBox(edge.sourceId)
		const target = endBox(edge.targetId)
		if (source && target) addEdge(pathFor(paths, colorOf(edge)), edge, edgeEnds(edge, source, target))
	}
	return paths
}
