/** Sizes a drawing surface and empties it. Giving it a size, even the same one, makes the browser allocate it anew. */
export function clearSurface(surface: CanvasRenderingContext2D, width: number, height: number): void {
	const { canvas } = surface
	const [pixelWidth, pixelHeight] = [Math.max(1, Math.ceil(width)), Math.max(1, Math.ceil(height))]
	if (canvas.width !== pixelWidth || canvas.height !== pixelHeight) {
		canvas.width = pixelWidth
		canvas.height = pixelHeight
	}
	surface.resetTransform()
	surface.clearRect(0, 0, pixelWidth, pixelHeight)
}
