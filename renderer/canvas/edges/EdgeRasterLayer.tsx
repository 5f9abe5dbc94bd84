import { memo, useLayoutEffect, useRef } from 'react'
import type { CanvasEdge } from '#shared'
import { coverArea } from '../coverArea'
import { boardIndex } from '../store'
import { useDrawnView } from '../view/drawnView'
import { edgeControlPoints, edgeGeometry } from './edgeGeometry'

interface EdgeRasterLayerProps {
	edges: readonly CanvasEdge[]
	colorOf(edge: CanvasEdge): string
}

/** Thousands of edges seen from far out, as one picture of the view and the margin around it. */
export const EdgeRasterLayer = memo(function EdgeRasterLayer({ edges, colorOf }: EdgeRasterLayerProps) {
	const canvas = useRef<HTMLCanvasElement>(null)
	const { area, zoom, motion } = useDrawnView()

	useLayoutEffect(() => {
		const surface = canvas.current?.getContext('2d')
		if (!surface) return
		coverArea(surface, area, zoom, motion !== undefined)
		surface.lineWidth = 2
		for (const [color, path] of pathsByColor(edges, colorOf)) {
			surface.strokeStyle = color
			surface.stroke(path)
		}
	}, [edges, colorOf, area, zoom, motion])

	return edges.length > 0 && <canvas ref={canvas} className="raster" />
})

function pathsByColor(edges: readonly CanvasEdge[], colorOf: (edge: CanvasEdge) => string): Map<string, Path2D> {
	const { boxes } = boardIndex()
	const paths = new Map<string, Path2D>()
	for (const edge of edges) {
		const source = boxes.get(edge.sourceId)
		const target = boxes.get(edge.targetId)
		if (!source || !target) continue
		const color = colorOf(edge)
		const path = paths.get(color) ?? new Path2D()
		paths.set(color, path)
		const { p1, p2 } = edgeGeometry(edge, source, target)
		const { cp1, cp2 } = edgeControlPoints(p1, p2, edge.sourcePort, edge.targetPort)
		path.moveTo(p1.x, p1.y)
		if (edge.style === 'straight') path.lineTo(p2.x, p2.y)
		else path.bezierCurveTo(cp1.x, cp1.y, cp2.x, cp2.y, p2.x, p2.y)
	}
	return paths
}
