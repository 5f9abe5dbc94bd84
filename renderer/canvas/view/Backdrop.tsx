import { useEffect, useLayoutEffect, useRef } from 'react'
import type { Rect, Viewport } from '#shared'
import { coverArea } from '../coverArea'
import { readCssVar } from '../look'
import { useCamera, useCanvas, useCanvasBox } from '../store'
import { boardPaths } from './boardPaths'
import { CULL_MARGIN_PX, shownArea } from './culling'
import { covers, isViewMoving, useDrawnView } from './drawnView'

const SHARPNESS = 0.5
/** The backdrop is painted anew once a zoom has enlarged it by more than this factor. */
const MAX_STRETCH = 2
/**
 * If zooming out requires a new painting, the painted area is at least this many times as wide and as high as the view.
 * The user can then zoom out further before the next painting.
 */
const AHEAD_ZOOM = 2.5

/**
 * The board in outlines, below its nodes and edges. It shows what a zoom brings into view, until the view rests and the
 * nodes have got their elements.
 */
export function Backdrop({ isNeeded }: { isNeeded: boolean }) {
	const canvas = useRef<HTMLCanvasElement>(null)
	const cover = useRef<HTMLDivElement>(null)
	const painted = useRef<{ area: Rect; zoom: number }>(undefined)
	const { area } = useDrawnView()

	const hide = () => {
		painted.current = undefined
		if (canvas.current) canvas.current.hidden = true
		if (cover.current) cover.current.hidden = true
	}
	const show = (view: Viewport, ahead: number) => {
		const surface = canvas.current?.getContext('2d')
		if (!surface || !cover.current) return
		const { width, height } = useCanvasBox.getState()
		const [across, down] = [width, height].map((size) => CULL_MARGIN_PX + ((ahead - 1) / 2) * size) as [number, number]
		const shown = shownArea(view, { width, height }, { left: across, right: across, top: down, bottom: down })
		painted.current = { area: shown, zoom: view.zoom }
		paint(surface, shown, view.zoom)
		surface.canvas.hidden = false
		cover.current.hidden = false
		const { style } = cover.current
		style.translate = `${shown.x}px ${shown.y}px`
		style.width = `${shown.width}px`
		style.height = `${shown.height}px`
	}

	// biome-ignore lint/correctness/useExhaustiveDependencies: another area has been drawn
	useLayoutEffect(() => {
		if (isNeeded) show(useCamera.getState(), 1)
		else if (!isViewMoving()) hide()
	}, [isNeeded, area])

	// biome-ignore lint/correctness/useExhaustiveDependencies: they read only references
	useEffect(
		() =>
			useCamera.subscribe((view, before) => {
				const seen = painted.current ?? useDrawnView.getState()
				const isZoom = view.zoom !== before.zoom
				if (!(isZoom || painted.current)) return
				if (covers(seen.area, view) && view.zoom <= seen.zoom * MAX_STRETCH) return
				show(view, view.zoom < before.zoom ? AHEAD_ZOOM : 1)
			}),
		[],
	)

	useEffect(() => {
		// The first painting takes longest, also because the browser allocates the surface. A zoom should not wait for that.
		const idle = requestIdleCallback(() => {
			const surface = canvas.current?.getContext('2d')
			const { area, zoom } = useDrawnView.getState()
			if (surface && !painted.current) paint(surface, area, zoom)
		})
		return () => cancelIdleCallback(idle)
	}, [])

	return (
		<>
			<canvas ref={canvas} className="raster" hidden />
			<div ref={cover} className="raster-cover" hidden />
		</>
	)
}

function paint(surface: CanvasRenderingContext2D, area: Rect, zoom: number): void {
	const pixel = 1 / coverArea(surface, area, { zoom, sharpness: SHARPNESS })
	const { nodes, containers, dots, edges } = boardPaths(useCanvas.getState())
	surface.lineWidth = pixel
	surface.strokeStyle = readCssVar('--border', 'rgba(0,0,0,0.08)')
	surface.stroke(containers)
	surface.fillStyle = readCssVar('--card', 'rgba(255,255,255,0.92)')
	surface.fill(nodes)
	surface.stroke(nodes)
	for (const [color, path] of dots) {
		surface.fillStyle = color
		surface.fill(path)
	}
	surface.lineWidth = Math.max(2, pixel / 2)
	for (const [color, path] of edges) {
		surface.strokeStyle = color
		surface.stroke(path)
	}
}
