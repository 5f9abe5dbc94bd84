/*
 * Works out places without changing the nodes. One pass finds the size of each column and row,
 * `starts` turns these into coordinates, and a second pass looks up each node's cell.
 */
import type { CanvasNode } from '#shared'
import type { LayoutGaps, Positions } from './layoutNodes'

const COLUMNS = 3
const ORIGIN = 100

/** Places the nodes in three columns, in the order of the list. Edges and old places don't matter. */
export function gridLayout(
	nodes: readonly CanvasNode[],
	{ horizontalGap = 80, verticalGap = 90 }: LayoutGaps = {},
): Positions {
	const widths: number[] = []
	const heights: number[] = []
	nodes.forEach(({ width, height }, index) => {
		const [column, row] = cell(index)
		widths[column] = Math.max(widths[column] ?? 0, width ?? 0)
		heights[row] = Math.max(heights[row] ?? 0, height ?? 0)
	})
	const xs = starts(widths, horizontalGap)
	const ys = starts(heights, verticalGap)
	return new Map(
		nodes.map(({ id }, index) => {
			const [column, row] = cell(index)
			return [id, { x: xs[column]!, y: ys[row]! }]
		}),
	)
}

const cell = (index: number): [column: number, row: number] => [index % COLUMNS, Math.floor(index / COLUMNS)]

/**
 * Widths 300, 200 and 50 with a gap of 80 start at 100, 480 and 760. The last size moves nothing.
 */
function starts(sizes: number[], gap: number): number[] {
	let next = ORIGIN
	return sizes.map((size) => {
		const start = next
		next += size + gap
		return start
	})
}
