import { boundsOf, type Point, type Rect, type Viewport } from '#shared'

export const MINIMAP_SIZE = { width: 180, height: 120 }
const MARGIN = 300
const MIN_EXTENT = 1000
const MIN_BLOCK = { width: 4, height: 3 }

/** How the board is scaled into the minimap. */
export interface MinimapScale extends Point {
	scale: number
}

export function minimapScale(boxes: Iterable<Rect>): MinimapScale | undefined {
	const board = boundsOf(boxes)
	if (!board) return undefined
	const width = Math.max(board.width + 2 * MARGIN, MIN_EXTENT)
	const height = Math.max(board.height + 2 * MARGIN, MIN_EXTENT)
	const scale = Math.min(MINIMAP_SIZE.width / width, MINIMAP_SIZE.height / height)
	return { x: board.x - MARGIN, y: board.y - MARGIN, scale }
}

/** The place of a node in the minimap. Small nodes are enlarged, so that each of them can be seen. */
export const blockOf = (box: Rect, { x, y, scale }: MinimapScale): Rect => ({
	x: (box.x - x) * scale,
	y: (box.y - y) * scale,
	width: Math.max(box.width * scale, MIN_BLOCK.width),
	height: Math.max(box.height * scale, MIN_BLOCK.height),
})

/** The place of the current view in the minimap. */
export const viewOf = (view: Viewport, area: { width: number; height: number }, at: MinimapScale): Rect => ({
	x: (-view.x / view.zoom - at.x) * at.scale,
	y: (-view.y / view.zoom - at.y) * at.scale,
	width: (area.width / view.zoom) * at.scale,
	height: (area.height / view.zoom) * at.scale,
})

/** The view with a clicked point of the minimap in its middle. */
export function centreOn(
	click: Point,
	view: Viewport,
	area: { width: number; height: number },
	at: MinimapScale,
): Viewport {
	const point = { x: click.x / at.scale + at.x, y: click.y / at.scale + at.y }
	return { x: area.width / 2 - point.x * view.zoom, y: area.height / 2 - point.y * view.zoom, zoom: view.zoom }
}
