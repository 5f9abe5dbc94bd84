import type { AbsoluteRect } from '#shared'
import { DEFAULT_NODE_COLOR } from '../nodes/colors'
import { blockOf, MINIMAP_SIZE, type MinimapScale } from './minimapGeometry'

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
	surface.canvas.width = width * devicePixelRatio
	surface.canvas.height = height * devicePixelRatio
	surface.scale(devicePixelRatio, devicePixelRatio)
	surface.fillStyle = colors.card
	surface.fillRect(0, 0, width, height)

	surface.globalAlpha = 0.35
	surface.strokeStyle = colors.outline
	surface.strokeRect(0, 0, width, height)
	surface.globalAlpha = 1

	if (!scale) return
	for (const box of boxes) {
		const block = blockOf(box, scale)
		surface.fillStyle = box.node.color || DEFAULT_NODE_COLOR
		surface.fillRect(block.x, block.y, block.width, block.height)
	}
}
