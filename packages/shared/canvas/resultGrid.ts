import type { CanvasNode } from './board'
import type { NodeData } from './nodeData'

/** Several results of a node are shown as a grid of equal cells when expanded, else as one cell. */
export interface ResultGrid {
	count: number
	expanded: boolean
}

export const RESULT_GAP = 6

const isSpread = ({ count, expanded }: ResultGrid): boolean => expanded && count > 1

/** Height over width of a ratio such as "16:9"; 1 for anything else. */
export function aspectHeightRatio(ratio: unknown): number {
	const [, width, height] = /^\s*(\d+)\s*:\s*(\d+)\s*$/.exec(String(ratio)) ?? []
	return Number(width) > 0 && Number(height) > 0 ? Number(height) / Number(width) : 1
}

/** How many results the grid shows at once. With more results it keeps its size and scrolls. */
const MOST_IN_VIEW = 9

export function resultGridShape(count: number): { cols: number; rows: number } {
	const inView = Math.min(count, MOST_IN_VIEW)
	const cols = Math.max(1, Math.ceil(Math.sqrt(inView)))
	return { cols, rows: Math.max(1, Math.ceil(inView / cols)) }
}

/** The size of a node whose cells are this wide; `ratio` is a cell's height over its width. */
export function resultGridSize(cellWidth: number, ratio: number, grid: ResultGrid): { width: number; height: number } {
	const { cols, rows } = isSpread(grid) ? resultGridShape(grid.count) : { cols: 1, rows: 1 }
	return {
		width: Math.round(cols * cellWidth + (cols - 1) * RESULT_GAP),
		height: Math.round(rows * cellWidth * ratio + (rows - 1) * RESULT_GAP),
	}
}

export function resultCellWidth(nodeWidth: number, grid: ResultGrid): number {
	if (!isSpread(grid)) return nodeWidth
	const { cols } = resultGridShape(grid.count)
	return Math.round((nodeWidth - (cols - 1) * RESULT_GAP) / cols)
}

/** Height over width of the cells in a node of this size. */
export function resultCellRatio(node: { width: number; height: number }, grid: ResultGrid): number {
	const rows = isSpread(grid) ? resultGridShape(grid.count).rows : 1
	return (node.height - (rows - 1) * RESULT_GAP) / rows / resultCellWidth(node.width, grid)
}

/** How many results a node's data holds. */
export function resultCount(data: NodeData = {}): number {
	// `assetUrls` comes first, because `fileIds` lacks results whose file id is unknown.
	for (const list of [data.assetUrls, data.fileIds]) if (Array.isArray(list) && list.length > 0) return list.length
	return data.imageUrl || data.videoUrl || data.audioUrl || data.modelUrl ? 1 : 0
}

/** The results of a node as they are laid out now. */
export const gridOf = ({ data = {} }: Pick<CanvasNode, 'data'>): ResultGrid => ({
	count: resultCount(data),
	expanded: data.expanded === true,
})

/** The size that the node has when it shows only one result, in a cell as wide as its cells are now. */
export function oneCell(node: Pick<CanvasNode, 'width' | 'height' | 'data'>): { width: number; height: number } {
	const grid = gridOf(node)
	const ratio = grid.count > 0 ? resultCellRatio(node, grid) : aspectHeightRatio(node.data?.aspectRatio)
	return resultGridSize(resultCellWidth(node.width, grid), ratio, { count: 1, expanded: false })
}
