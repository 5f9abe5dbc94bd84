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
	const view = wholeBoardView()
	if (view) animateCamera(view)
}

/** Whoever opens a board should not face an empty canvas because its nodes lie elsewhere. */
export function findBoard(): void {
	const { x, y, zoom } = useCamera.getState()
	const isInView = (box: Rect) =>
		(box.x + box.width) * zoom + x > 0 &&
		box.x * zoom + x < innerWidth &&
		(box.y + box.height) * zoom + y > 0 &&
		box.y * zoom + y < innerHeight
	if ([...boardIndex().boxes.values()].some(isInView)) return
	const whole = wholeBoardView(1)
	if (whole) setCamera(whole)
}

function wholeBoardView(maxZoom = FIT_ZOOM.max): Viewport | undefined {
	const boxes = [...boardIndex().boxes.values()]
	if (boxes.length === 0) return undefined
	const x = Math.min(...boxes.map((box) => box.x))
	const y = Math.min(...boxes.map((box) => box.y))
	const width = Math.max(...boxes.map((box) => box.x + box.width)) - x
	const height = Math.max(...boxes.map((box) => box.y + box.height)) - y
	const fitting = Math.min((innerWidth - FIT_MARGIN_PX) / width, (innerHeight - FIT_MARGIN_PX) / height)
	return centredOn({ x, y, width, height }, Math.min(maxZoom, Math.max(FIT_ZOOM.min, fitting)))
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
