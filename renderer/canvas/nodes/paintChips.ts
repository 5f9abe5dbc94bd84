import type { CanvasNode, Rect } from '#shared'
import { chipMetrics } from './chipMetrics'
import { DEFAULT_NODE_COLOR } from './colors'

export interface ChipColors {
	card: string
	border: string
	foreground: string
}

/** Paints the chips of many nodes, with the corner of `bounds` at the surface's own. */
export function paintChips(
	surface: CanvasRenderingContext2D,
	nodes: readonly CanvasNode[],
	bounds: Rect,
	zoom: number,
	colors: ChipColors,
): void {
	const scale = zoom * devicePixelRatio
	surface.setTransform(scale, 0, 0, scale, -bounds.x * scale, -bounds.y * scale)
	surface.clearRect(bounds.x, bounds.y, bounds.width, bounds.height)
	surface.textBaseline = 'middle'
	surface.lineWidth = 1 / zoom

	surface.beginPath()
	for (const { x, y, width, height } of nodes) surface.roundRect(x, y, width, height, 8 / zoom)
	surface.fillStyle = colors.card
	surface.fill()
	surface.strokeStyle = colors.border
	surface.stroke()

	for (const node of nodes) {
		const { radius, left, labelLeft, labelRoom, fontSize, hasLabel } = chipMetrics(node, zoom)
		const middle = node.y + node.height / 2
		surface.fillStyle = node.color || DEFAULT_NODE_COLOR
		surface.beginPath()
		surface.arc(node.x + left + radius, middle, radius, 0, 2 * Math.PI)
		surface.fill()
		if (!hasLabel) continue
		surface.font = `bold ${fontSize}px system-ui, sans-serif`
		surface.fillStyle = colors.foreground
		surface.fillText(shorten(node.label, labelRoom, surface), node.x + labelLeft, middle)
	}
}

/** The longest start of a label that fits with an ellipsis. */
function shorten(label: string, room: number, surface: CanvasRenderingContext2D): string {
	if (surface.measureText(label).width <= room) return label
	let kept = label.length
	while (kept > 1 && surface.measureText(`${label.slice(0, kept)}…`).width > room) kept--
	return `${label.slice(0, kept)}…`
}
