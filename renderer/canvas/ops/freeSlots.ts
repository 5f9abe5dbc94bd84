import type { CanvasNode, Point } from '#shared'

export const OPS_SLOT_COLUMN_STEP = 260
export const OPS_SLOT_ROW_STEP = 140
export const OPS_SLOTS_PER_COLUMN = 4
const MARGIN = 60
const DEFAULT_WIDTH = 220
const EMPTY_BOARD_ORIGIN = 300

/** Hands out places to the right of a board, column by column. */
export function freeSlots(nodes: readonly CanvasNode[]): () => Point {
	const right = nodes.reduce((most, { x, width }) => Math.max(most, x + (width ?? DEFAULT_WIDTH)), -Infinity)
	const top = nodes.reduce((least, { y }) => Math.min(least, y), Infinity)
	const origin = nodes.length > 0 ? { x: right + MARGIN, y: top } : { x: EMPTY_BOARD_ORIGIN, y: EMPTY_BOARD_ORIGIN }
	let taken = 0
	return () => {
		const slot = taken++
		return {
			x: origin.x + Math.floor(slot / OPS_SLOTS_PER_COLUMN) * OPS_SLOT_COLUMN_STEP,
			y: origin.y + (slot % OPS_SLOTS_PER_COLUMN) * OPS_SLOT_ROW_STEP,
		}
	}
}
