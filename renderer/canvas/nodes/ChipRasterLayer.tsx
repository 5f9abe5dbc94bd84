import { memo, useLayoutEffect, useMemo, useRef } from 'react'
import { boundsOf, type CanvasNode } from '#shared'
import { coverArea } from '../coverArea'
import { readCssVar, useLook } from '../look'
import { useDrawnView } from '../view/drawnView'
import { paintChips } from './paintChips'

interface ChipRasterLayerProps {
	nodes: readonly CanvasNode[]
	zoom: number
}

/** One picture in place of an element for each node: seen from far out there are thousands. */
export const ChipRasterLayer = memo(function ChipRasterLayer({ nodes, zoom }: ChipRasterLayerProps) {
	const canvas = useRef<HTMLCanvasElement>(null)
	const look = useLook()
	const bounds = boundsOf(nodes)
	const isMoving = useDrawnView((view) => view.motion !== undefined)
	const signature = useMemo(() => signatureOf(nodes), [nodes])

	// biome-ignore lint/correctness/useExhaustiveDependencies: the signature stands for the nodes and their bounds
	useLayoutEffect(() => {
		const surface = canvas.current?.getContext('2d')
		if (!surface || !bounds) return
		coverArea(surface, bounds, zoom, isMoving)
		paintChips(surface, nodes, zoom, {
			card: readCssVar('--card', 'rgba(255,255,255,0.92)'),
			border: readCssVar('--border', 'rgba(0,0,0,0.08)'),
			foreground: readCssVar('--foreground', '#111111'),
		})
	}, [signature, zoom, look, isMoving])

	if (!bounds) return null
	const { x, y, width, height } = bounds
	return (
		<>
			<canvas ref={canvas} className="raster" data-content-signature={isMoving ? undefined : signature} />
			<div className="raster-cover" style={{ left: x, top: y, width, height }} />
		</>
	)
})

const signatureOf = (nodes: readonly CanvasNode[]): string =>
	nodes
		.map(({ id, label, color, x, y, width, height }) => `${id}|${label}|${color}|${x}|${y}|${width}|${height}`)
		.join(';')
