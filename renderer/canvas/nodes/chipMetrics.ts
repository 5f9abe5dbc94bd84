import type { CanvasNode } from '#shared'

const MIN_LABEL_PX = 6
const MIN_LABELLED_WIDTH_PX = 24

/** Far out a node is a dot and its label. All sizes are in canvas units, so that they stay readable on the screen. */
export function chipMetrics({ width, height }: Pick<CanvasNode, 'width' | 'height'>, zoom: number) {
	const left = Math.max(4 / zoom, width * 0.05)
	// The dot of a high, narrow node stays in it.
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
