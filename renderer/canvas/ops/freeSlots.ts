import type { CanvasNode, Point } from '#shared'

export const OPS_SLOT_COLUMN_STEP = 260
export const OPS_SLOT_ROW_STEP = 140
export const OPS_SLOTS_PER_COLUMN = 4
/** The gap after a node that is too large for `OPS_SLOT_ROW_STEP` or `OPS_SLOT_COLUMN_STEP`. */
const GAP = 40
const MARGIN = 60
const DEFAULT_WIDTH = 220
const EMPTY_BOARD_ORIGIN = 300

/** Hands out places to the right of a board, column by column. */
export function freeSlots(nodes: readonly CanvasNode[]): (size: { width: number; height: number }) => Point {
	const right = nodes.reduce((most, { x, width }) => Math.max(most, x + (width ?? DEFAULT_WIDTH)), -Infinity)
	const top = nodes.reduce((least, { y }) => Math.min(least, y), Infinity)
	const origin = nodes.length > 0 ? { x: right + MARGIN, y: top } : { x: EMPTY_BOARD_ORIGIN, y: EMPTY_BOARD_ORIGIN }
	let { x, y } = origin
	let columnStep = OPS_SLOT_COLUMN_STEP
	let taken = 0
	return ({ width, height }) => {
		if (taken === OPS_SLOTS_PER_COLUMN) {
			x += columnStep
			y = origin.y
			columnStep = OPS_SLOT_COLUMN_STEP
			taken = 0
		}
		const slot = { x, y }
		y += Math.max(OPS_SLOT_ROW_STEP, height + GAP)
		columnStep = Math.max(columnStep, width + GAP)
		taken++
		return slot
	}
}
