import { type CanvasNode, clampZoom, FOCUS_MIN_ZOOM, portAnchor, type Rect, type Viewport } from '#shared'
import { translateStored } from '../../../app/locale'
import { boardIndex, setCamera, setSelectedNodeIds, useCamera, useCanvas } from '../../store'
import { animateCamera } from '../../view/camera'
import { showToast } from '../feedback'

const FIT_MARGIN_PX = 300
const FIT_ZOOM = { min: 0.2, max: 2 }
const ZOOM_STEP = 0.1

export const zoomBy = (steps: number): void =>
	setCamera((view) => ({ ...view, zoom: clampZoom(view.zoom + steps * ZOOM_STEP) }))

export const resetZoom = (): void => setCamera((view) => ({ ...view, zoom: 1 }))

/** Shows the whole board. */
export function fitView(): void {
	const board = boundsOf([...boardIndex().boxes.values()])
	if (board) animateCamera(viewOf(board, FIT_ZOOM.max))
}

/** Whoever opens a board sees all of it when the window is large enough, else something of it. */
export function findBoard(): void {
	const { x, y, zoom } = useCamera.getState()
	const boxes = [...boardIndex().boxes.values()]
	const board = boundsOf(boxes)
	if (!board) return
	const inWindow = (box: Rect) => {
		const [left, top] = [box.x * zoom + x, box.y * zoom + y]
		return { left, top, right: left + box.width * zoom, bottom: top + box.height * zoom }
	}
	const isPartlySeen = (box: Rect) => {
		const { left, top, right, bottom } = inWindow(box)
		return right > 0 && left < innerWidth && bottom > 0 && top < innerHeight
	}
	const { left, top, right, bottom } = inWindow(board)
	const isWhollySeen = left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight
	const isTooLarge = right - left > innerWidth || bottom - top > innerHeight
	if (!isWhollySeen && !(isTooLarge && boxes.some(isPartlySeen))) setCamera(viewOf(board, 1))
}

function boundsOf(boxes: Rect[]): Rect | undefined {
	if (boxes.length === 0) return undefined
	const x = Math.min(...boxes.map((box) => box.x))
	const y = Math.min(...boxes.map((box) => box.y))
	const width = Math.max(...boxes.map((box) => box.x + box.width)) - x
	const height = Math.max(...boxes.map((box) => box.y + box.height)) - y
	return { x, y, width, height }
}

function viewOf(board: Rect, maxZoom: number): Viewport {
	const fitting = Math.min((innerWidth - FIT_MARGIN_PX) / board.width, (innerHeight - FIT_MARGIN_PX) / board.height)
	return centredOn(board, Math.min(maxZoom, Math.max(FIT_ZOOM.min, fitting)))
}

export function fitViewAndSay(): void {
	if (useCanvas.getState().nodes.length === 0) return
	fitView()
	showToast(translateStored('canvas.toast.fitView'))
}

export function selectAndFocus(node: CanvasNode): void {
	showNode(node.id, Math.max(useCamera.getState().zoom, FOCUS_MIN_ZOOM))
	showToast(translateStored('canvas.toast.focusNode', { label: node.label }))
}

/** Selects a node and brings it to the middle of the window. */
export function showNode(id: string, zoom = useCamera.getState().zoom): void {
	const box = boardIndex().boxes.get(id)
	if (!box) return
	setSelectedNodeIds([id])
	animateCamera(centredOn(box, zoom))
}

function centredOn(box: Rect, exactZoom: number): Viewport {
	// Rounded before the offset is worked out, or boards far from the origin would miss the centre.
	const zoom = Math.round(exactZoom * 100) / 100
	const centre = portAnchor(box)
	return { x: innerWidth / 2 - centre.x * zoom, y: innerHeight / 2 - centre.y * zoom, zoom }
}
