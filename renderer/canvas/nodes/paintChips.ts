import type { CanvasNode } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import { chipMetrics } from './chipMetrics'

const FONT = 'system-ui, sans-serif'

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
	surface.lineWidth = 1 / zoom
	surface.beginPath()
	for (const { x, y, width, height } of nodes) surface.roundRect(x, y, width, height, 8 / zoom)
	surface.fillStyle = colors.card
	surface.fill()
	surface.strokeStyle = colors.border
	surface.stroke()

	surface.textBaseline = 'middle'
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
	let width = 0
	let start = ''
	for (const letter of label) {
		width += widthOf(letter)
		if (width > room) return `${start}…`
		if (start === '' || width + widthOf('…') <= room) start += letter
	}
	return label
}

let ruler: OffscreenCanvasRenderingContext2D | null | undefined
const widths = new Map<string, number>()

/** Letter by letter: thousands of labels are made of a few hundred. */
function widthOf(letter: string): number {
	const known = widths.get(letter)
	if (known !== undefined) return known
	ruler ??= new OffscreenCanvas(1, 1).getContext('2d')
	if (!ruler) return 0
	ruler.font = `bold 100px ${FONT}`
	const width = ruler.measureText(letter).width / 100
	widths.set(letter, width)
	return width
}
