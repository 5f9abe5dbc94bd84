import type { CanvasNode } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { chipMetrics } from './chipMetrics'

const FONT = 'system-ui, sans-serif'
const MAX_WIDTHS = 50_000

export interface ChipColors {
	card: string
	border: string
	foreground: string
}

/** Paints the chips of many nodes, in canvas units. */
export function paintChips(
	surface: CanvasRenderingContext2D,
	nodes: readonly CanvasNode[],
	zoom: number,
	colors: ChipColors,
): void {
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
		surface.font = `bold ${fontSize}px ${FONT}`
		surface.fillStyle = colors.foreground
		surface.fillText(shorten(node.label, labelRoom / fontSize), node.x + labelLeft, middle)
	}
}

/** The longest start of a label that fits with an ellipsis; room and widths are in multiples of the font size. */
function shorten(label: string, room: number): string {
	if (widthOf(label) <= room) return label
	let [fitting, tooLong] = [1, label.length + 1]
	while (tooLong - fitting > 1) {
		const middle = (fitting + tooLong) >> 1
		if (widthOf(`${label.slice(0, middle)}…`) <= room) fitting = middle
		else tooLong = middle
	}
	return `${label.slice(0, fitting)}…`
}

let ruler: OffscreenCanvasRenderingContext2D | null | undefined
const widths = new Map<string, number>()

/** Measured once: every zoom asks for the same few thousand labels again. */
function widthOf(text: string): number {
	const known = widths.get(text)
	ruler ??= new OffscreenCanvas(1, 1).getContext('2d')
	if (known !== undefined || !ruler) return known ?? 0
	if (widths.size > MAX_WIDTHS) widths.clear()
	ruler.font = `bold 100px ${FONT}`
	const width = ruler.measureText(text).width / 100
	widths.set(text, width)
	return width
}
