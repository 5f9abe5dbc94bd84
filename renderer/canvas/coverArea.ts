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
	const maxWidth = Math.ceil((view.width + 2 * CULL_MARGIN_PX) * density)
	const maxHeight = Math.ceil((view.height + 2 * CULL_MARGIN_PX) * density)
	const width = Math.min(Math.ceil(area.width * zoom * density), maxWidth)
	const height = Math.min(Math.ceil(area.height * zoom * density), maxHeight)
	if (canvas.width < width || canvas.height < height) {
		canvas.width = enlarged(canvas.width, width, maxWidth)
		canvas.height = enlarged(canvas.height, height, maxHeight)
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

/**
 * Enlarges a size that is too small by at least a half, so that a surface is seldom resized. The browser takes
 * milliseconds to allocate another one.
 */
const enlarged = (size: number, needed: number, max: number): number =>
	size < needed ? Math.max(needed, Math.min(1.5 * size, max)) : size
