/*
 * Draws the minimap onto a 2D canvas: a ground in the card colour, a faint rounded outline, then
 * one filled rectangle for each box, placed by `blockOf`. Boxes are painted in the order they
 * come, so a later one covers an earlier one.
 */
import type { AbsoluteRect } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { blockOf, MINIMAP_SIZE, type MinimapScale } from './minimapGeometry'

/** The corner radius of the box around the minimap, less the padding of that box. */
const CORNER = 10

interface MinimapColors {
	card: string
	outline: string
}

export function paintMinimap(
	surface: CanvasRenderingContext2D,
	boxes: Iterable<AbsoluteRect>,
	scale: MinimapScale | undefined,
	colors: MinimapColors,
): void {
	const { width, height } = MINIMAP_SIZE
	// Setting the size clears the canvas and resets its transform, so the scale below starts
	// afresh on each call instead of building up. At a pixel ratio of 2, a width of 100 would
	// become 200 device pixels, still addressed as 0 to 100.
	surface.canvas.width = width * devicePixelRatio
	surface.canvas.height = height * devicePixelRatio
	surface.scale(devicePixelRatio, devicePixelRatio)
	surface.fillStyle = colors.card
	surface.fillRect(0, 0, width, height)

	surface.globalAlpha = 0.35
	surface.strokeStyle = colors.outline
	surface.beginPath()
	surface.roundRect(0.5, 0.5, width - 1, height - 1, CORNER)
	surface.stroke()
	surface.globalAlpha = 1

	if (!scale) return
	for (const box of boxes) {
		const block = blockOf(box, scale)
		surface.fillStyle = box.node.color || DEFAULT_NODE_COLOR
		surface.fillRect(block.x, block.y, block.width, block.height)
	}
}
