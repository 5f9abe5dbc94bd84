const CELL_WIDTH = 512
const GAP = 8

export interface GridLayout {
	cellWidth: number
	cellHeight: number
	width: number
	height: number
	/** The upper left corner of a cell. The cells are filled row by row. */
	cellOrigin(index: number): { x: number; y: number }
}

export interface GridShape {
	cols: number
	rows: number
}

/** The two numbers of an aspect ratio such as "9:16". Any other text counts as "16:9". */
export function parseRatio(ratio: string): [width: number, height: number] {
	const [, width, height] = /^(\d+):(\d+)$/.exec(ratio) ?? []
	return [Number(width) || 16, Number(height) || 9]
}

/**
 * The columns and rows for `count` cells. The grid is as square as possible, unless `asked` names columns or rows. Rows
 * are added if not all cells fit.
 */
export function gridShape(count: number, asked: Partial<GridShape> = {}): GridShape {
	const cells = Math.max(1, Math.floor(count))
	const cols = asked.cols ?? Math.ceil(asked.rows ? cells / asked.rows : Math.sqrt(cells))
	return { cols, rows: Math.max(asked.rows ?? 1, Math.ceil(cells / cols)) }
}

export function gridMergeLayout({ cols, rows }: GridShape, ratio: string): GridLayout {
	const [width, height] = parseRatio(ratio)
	const cellHeight = Math.round((CELL_WIDTH * height) / width)
	return {
		cellWidth: CELL_WIDTH,
		cellHeight,
		width: cols * CELL_WIDTH + (cols - 1) * GAP,
		height: rows * cellHeight + (rows - 1) * GAP,
		cellOrigin: (index) => ({
			x: (index % cols) * (CELL_WIDTH + GAP),
			y: Math.floor(index / cols) * (cellHeight + GAP),
		}),
	}
}
