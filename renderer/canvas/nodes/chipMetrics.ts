import type { CanvasNode } from '#shared'

const MIN_LABEL_PX = 6
const MIN_LABELLED_WIDTH_PX = 24

/**
 * The sizes of a node that is drawn as a dot and a label because the board is zoomed far out. They are in canvas units.
 * As the zoom shrinks they grow, so that the label stays readable as long as it has room.
 */
export function chipMetrics({ width, height }: Pick<CanvasNode, 'width' | 'height'>, zoom: number) {
	const left = Math.max(4 / zoom, width * 0.05)
	// Makes the dot smaller in a high, narrow node.
	const radius = Math.max(3 / zoom, Math.min(height * 0.16, width / 2 - left))
	const fontSize = Math.min(11 / zoom, height * 0.5)
	return {
		radius,
		left,
		fontSize,
		labelLeft: left + 2 * radius + Math.max(2 / zoom, 2),
		labelRoom: Math.max(12, width - (2 * radius + Math.max(8 / zoom, width * 0.06))),
		hasLabel: fontSize * zoom >= MIN_LABEL_PX && width * zoom >= MIN_LABELLED_WIDTH_PX,
	}
}
