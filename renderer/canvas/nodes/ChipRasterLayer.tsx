/*
 * Turns a list of nodes into one painting for `Raster`, in place of an element for each node. A
 * text signature of the nodes decides, with the zoom and the look, when a new painting is made.
 */
import { memo, useMemo } from 'react'
import { boundsOf, type CanvasNode } from '#shared'
import { readCssVar, useLook } from '../look'
import { Raster } from '../Raster'
import { useView, type ViewState } from '../store'
import { useDrawnView } from '../view/drawnView'
import { markOf } from './nodeMark'
import { CHIP_OVERHANG_PX, paintChips } from './paintChips'

/**
 * Paints the nodes without an element of their own. On a board that is zoomed far out there may be thousands of them.
 */
export const ChipRasterLayer = memo(function ChipRasterLayer({ nodes }: { nodes: readonly CanvasNode[] }) {
	const look = useLook()
	const { area, zoom } = useDrawnView()
	const working = useView((view) => view.workingNodeIds)
	// A new array whose nodes have the same listed fields gives an equal string, so the painting
	// below is kept. Moving or renaming a node changes the string.
	const signature = useMemo(() => signatureOf(nodes, working), [nodes, working])

	// biome-ignore lint/correctness/useExhaustiveDependencies: the signature stands for the nodes, the look for the colours
	const painting = useMemo(() => {
		const bounds = boundsOf(nodes)
		// Without bounds there is no painting, and the cover is left out as well.
		if (!bounds) return undefined
		const colors = {
			card: readCssVar('--card', 'rgba(255,255,255,0.92)'),
			border: readCssVar('--border', 'rgba(0,0,0,0.08)'),
			foreground: readCssVar('--foreground', '#111111'),
			canvas: readCssVar('--canvas', '#f0f0f2'),
			working: readCssVar('--halo-1', '#8b5cf6'),
			failed: readCssVar('--destructive', '#dc2626'),
		}
		const paint = (surface: CanvasRenderingContext2D) => paintChips(surface, nodes, { working, zoom, colors })
		// The overhang is divided by the zoom to turn screen pixels into canvas units: at a zoom
		// of 0.1, each pixel is 10 units.
		return { bounds, overhang: CHIP_OVERHANG_PX / zoom, paint }
	}, [signature, zoom, look])

	const { x, y, width, height } = area
	return (
		<>
			<Raster painting={painting} sharpness={1} data-content-signature={signature} />
			{painting && <div className="raster-cover" style={{ left: x, top: y, width, height }} />}
		</>
	)
})

/**
 * Any further field that the painted chips come to depend on has to be added here, or a change to
 * it alone wouldn't repaint them.
 */
const signatureOf = (nodes: readonly CanvasNode[], working: ViewState['workingNodeIds']): string =>
	nodes
		.map((node) => {
			const { id, label, color, x, y, width, height } = node
			const mark = markOf(node, working)
			return `${id}|${label}|${color}|${x}|${y}|${width}|${height}${mark ? `|${mark}` : ''}`
		})
		.join(';')
