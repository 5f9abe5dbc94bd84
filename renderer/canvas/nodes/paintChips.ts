import { type CanvasNode, nodeDisplayName } from '#shared'
import { DEFAULT_NODE_COLOR } from '../defaultColors'
import type { ViewState } from '../store'
import { letterWidth } from '../textWidth'
import { chipMetrics } from './chipMetrics'
import { markOf, type NodeMark } from './nodeMark'

const FONT = 'system-ui, sans-serif'
const MARK = { radiusPx: 5.5, ringPx: 1.5, fromCornerPx: 3 }
/** Marks reach at most this far beyond the box of their node, and so do the dots of tiny nodes. */
export const CHIP_OVERHANG_PX = 12

interface ChipColors extends Record<NodeMark, string> {
	card: string
	border: string
	foreground: string
	/** The background of the canvas. The mark of a working or failed node has a ring of this colour. */
	canvas: string
}

/** Paints many nodes as boxes with a dot and a name, in canvas units. */
export function paintChips(
	surface: CanvasRenderingContext2D,
	nodes: readonly CanvasNode[],
	{ working, zoom, colors }: { working: ViewState['workingNodeIds']; zoom: number; colors: ChipColors },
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
		surface.fillText(shorten(nodeDisplayName(node), labelRoom / fontSize), node.x + labelLeft, middle)
	}

	surface.lineWidth = (2 * MARK.ringPx) / zoom
	surface.strokeStyle = colors.canvas
	for (const node of nodes) {
		const mark = markOf(node, working)
		if (!mark) continue
		const fromCorner = MARK.fromCornerPx / zoom
		surface.fillStyle = colors[mark]
		surface.beginPath()
		surface.arc(node.x + node.width - fromCorner, node.y + fromCorner, MARK.radiusPx / zoom, 0, 2 * Math.PI)
		surface.stroke()
		surface.fill()
	}
}

/** Shortens a label to a width, with an ellipsis. The width is in multiples of the font size. */
function shorten(label: string, room: number): string {
	let width = 0
	let start = ''
	for (const letter of label) {
		width += letterWidth(letter)
		if (width > room) return start && `${start}…`
		if (start === '' || width + letterWidth('…') <= room) start += letter
	}
	return label
}
