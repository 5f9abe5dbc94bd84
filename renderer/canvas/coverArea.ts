import type { Rect } from '#shared'
import { useCanvasBox } from './store'
import { CULL_MARGIN_PX } from './view/culling'

/**
 * Lays a drawing surface over an area of the canvas, and empties it. Areas larger than the view with its margins are
 * drawn less sharp; at half the sharpness the surface takes a quarter of the memory. Returns the number of pixels for
 * each canvas unit.
 */
export function coverArea(
	surface: CanvasRenderingContext2D,
	area: Rect,
	{ zoom, sharpness }: { zoom: number; sharpness: number },
): number {
	const { canvas } = surface
	const view = useCanvasBox.getState()
	const density = devicePixelRatio * sharpness
	const width = Math.ceil((view.width + 2 * CULL_MARGIN_PX) * density)
	const height = Math.ceil((view.height + 2 * CULL_MARGIN_PX) * density)
	// Only a surface that is too small is resized, because the browser takes milliseconds to allocate another one.
	if (canvas.width < width || canvas.height < height) {
		canvas.width = width
		canvas.height = height
	}
	const scale = Math.min(zoom * density, width / area.width, height / area.height)
	canvas.style.transform = `translate(${area.x}px, ${area.y}px)`
	canvas.style.width = `${canvas.width / scale}px`
	canvas.style.height = `${canvas.height / scale}px`
	surface.resetTransform()
	surface.clearRect(0, 0, canvas.width, canvas.height)
	surface.setTransform(scale, 0, 0, scale, -area.x * scale, -area.y * scale)
	return scale
}
