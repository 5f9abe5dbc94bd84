import { useLayoutEffect, useRef } from 'react'
import { MAX_ZOOM, type Viewport } from '#shared'
import { useCamera } from '../store'

const DOT_GRID_SPACING = 28
const MIN_DOT_ZOOM = 0.3
/** The dots extend beyond the view by the largest gap between two dots, so a pan only shifts them within one gap. */
const OVERHANG = DOT_GRID_SPACING * MAX_ZOOM

/** The canvas itself, with dots that move with it. */
export function Background() {
	const dots = useRef<HTMLDivElement>(null)

	useLayoutEffect(() => {
		let drawnZoom = 0
		const place = ({ x, y, zoom }: Viewport) => {
			const element = dots.current
			if (!element) return
			const tile = DOT_GRID_SPACING * zoom
			const shift = (offset: number) => (((offset + OVERHANG) % tile) + tile) % tile
			element.style.transform = `translate(${shift(x)}px, ${shift(y)}px)`
			if (zoom === drawnZoom) return
			drawnZoom = zoom
			element.style.backgroundSize = `${tile}px ${tile}px`
			element.style.display = zoom < MIN_DOT_ZOOM ? 'none' : ''
		}
		place(useCamera.getState())
		return useCamera.subscribe(place)
	}, [])

	return (
		<div className="canvas-background" data-canvas-bg="true">
			<div ref={dots} className="canvas-dots" style={{ inset: -OVERHANG }} />
		</div>
	)
}
