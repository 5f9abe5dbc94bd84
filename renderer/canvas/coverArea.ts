import type { Rect } from '#shared'

const GRAIN_PX = 256

/**
 * Lays a drawing surface over an area of the canvas, sharp enough for one zoom, and empties it; half as sharp while the
 * view moves. The surface keeps its size while it is large enough: the browser takes milliseconds to allocate another.
 */
export function coverArea(surface: CanvasRenderingContext2D, area: Rect, zoom: number, isMoving: boolean): void {
	const { canvas } = surface
	const scale = zoom * devicePixelRatio * (isMoving ? 0.5 : 1)
	const [width, height] = [roundUp(area.width * scale), roundUp(area.height * scale)]
	if (width > canvas.width || height > canvas.height || width * height * 4 < canvas.width * canvas.height) {
		canvas.width = width
		canvas.height = height
	}
	canvas.style.transform = `translate(${area.x}px, ${area.y}px)`
	canvas.style.width = `${canvas.width / scale}px`
	canvas.style.height = `${canvas.height / scale}px`
	surface.resetTransform()
	surface.clearRect(0, 0, canvas.width, canvas.height)
	surface.setTransform(scale, 0, 0, scale, -area.x * scale, -area.y * scale)
}

const roundUp = (pixels: number): number => Math.max(1, Math.ceil(pixels / GRAIN_PX)) * GRAIN_PX
