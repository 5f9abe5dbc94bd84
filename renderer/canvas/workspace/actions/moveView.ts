import {
	boundsOf,
	type CanvasNode,
	MIN_ZOOM,
	nodeDisplayName,
	type Point,
	portAnchor,
	type Rect,
	type Viewport,
} from '#shared'
import { translateStored } from '../../../core/locale'
import { CHIP_ZOOM } from '../../nodes/lodLevel'
import { boardIndex, setCamera, setSelectedNodeIds, useCamera, useCanvas, useView, zoomTo } from '../../store'
import { animateCamera, focus, focusNode } from '../../view/camera'
import { foldedAround } from '../../view/culling'
import { isPromptHalfWritten } from '../../view/holdKeyboard'
import { showToast } from '../feedback'
import { asOneStep } from '../steps'
import { changeNode } from './changeBoard'

const FIT_MARGIN_PX = 300
const FIT_ZOOM = { min: MIN_ZOOM, max: 2 }
const ZOOM_STEP = 0.1
/** Where the first node of a large board stands, clear of the canvas's name. */
const START = { x: 80, y: 120 }

export const zoomBy = (steps: number): void => zoomTo(useCamera.getState().zoom + steps * ZOOM_STEP)

export const resetZoom = (): void => zoomTo(1)

/** Shows the whole board, or a part of it if the window is too small for that. Returns whether all of it is shown. */
export function fitView(): boolean {
	const boxes = [...boardIndex().boxes.values()]
	const board = boundsOf(boxes)
	if (!board) return true
	const view = viewOf(board, FIT_ZOOM.max)
	const [width, height] = [innerWidth / view.zoom, innerHeight / view.zoom]
	const around = (centre: Point) => boxes.filter((box) => isNear(portAnchor(box), centre, width, height))
	let shown = around(portAnchor(board))
	if (shown.length > 0) {
		animateCamera(view)
		return board.width <= width && board.height <= height
	}
	// Nodes that lie far apart may leave the middle empty. The view then goes to where many nodes are. Only one node of
	// each neighbourhood is tried, because trying all nodes of a large board would take a second.
	const neighbourhoods = new Map<string, Point>()
	for (const box of boxes) {
		const centre = portAnchor(box)
		neighbourhoods.set(`${Math.round(centre.x / width)} ${Math.round(centre.y / height)}`, centre)
	}
	for (const centre of neighbourhoods.values()) {
		const group = around(centre)
		if (group.length > shown.length) shown = group
	}
	animateCamera(viewOf(boundsOf(shown)!, FIT_ZOOM.max))
	return false
}

const isNear = (a: Point, b: Point, width: number, height: number): boolean =>
	Math.abs(a.x - b.x) < width / 2 && Math.abs(a.y - b.y) < height / 2

/**
 * Sets the first view of a board. It shows all of the board if the window is large enough, or else where the board
 * begins. An empty board is shown at zoom 1, whatever the zoom of the canvas before it was.
 */
export function setFirstView(): void {
	const boxes = [...boardIndex().boxes.values()]
	const board = boundsOf(boxes)
	if (!board) {
		setCamera({ x: Math.round(innerWidth / 2), y: Math.round(innerHeight / 2), zoom: 1 })
		return
	}
	if (board.width <= innerWidth && board.height <= innerHeight) {
		setCamera(viewOf(board, 1))
		return
	}
	const first = boxes.reduce((best, box) => (box.x + box.y < best.x + best.y ? box : best))
	setCamera({ x: START.x - first.x, y: START.y - first.y, zoom: 1 })
}

function viewOf(board: Rect, maxZoom: number): Viewport {
	const fitting = (margin: number) =>
		Math.min((innerWidth - margin) / board.width, (innerHeight - margin) / board.height)
	// Gives up the margin before the zoom becomes so small that nodes show no pictures.
	const minZoom = fitting(0) < CHIP_ZOOM ? FIT_ZOOM.min : CHIP_ZOOM
	return centredOn(board, Math.min(maxZoom, Math.max(minZoom, fitting(FIT_MARGIN_PX))))
}

export function fitViewAndSay(): void {
	if (useCanvas.getState().nodes.length === 0) return
	// The bars of a node would lie over the others. They stay while the user is writing there or picks a reference, which
	// `focus` would end.
	if (!useView.getState().refTargetId && !isPromptHalfWritten()) focus(undefined)
	if (fitView()) showToast(translateStored('canvas.toast.fitView'))
}

/** Selects a node and brings it to the middle of the window. Expands the collapsed groups and frames around it. */
export function showNode(id: string, zoom = useCamera.getState().zoom): void {
	const box = boardIndex().boxes.get(id)
	if (!box) return
	unfoldAround(id)
	setSelectedNodeIds([id])
	animateCamera(centredOn(box, zoom))
}

/** Selects nodes and brings them to the middle of the window, zoomed out as far as that takes. */
export function showNodes(ids: readonly string[]): void {
	const { boxes } = boardIndex()
	const shown = ids.filter((id) => boxes.has(id))
	const bounds = boundsOf(shown.map((id) => boxes.get(id)!))
	if (shown.length === 1) showNode(shown[0]!)
	else if (bounds) {
		setSelectedNodeIds(shown)
		animateCamera(viewOf(bounds, useCamera.getState().zoom))
	}
}

/** Selects a node that the user has searched for, and brings the view near it. */
export function focusNodeAndSay(node: CanvasNode): void {
	unfoldAround(node.id)
	focusNode(node.id)
	showToast(translateStored('canvas.toast.focusNode', { label: nodeDisplayName(node) }))
}

/** Expands the collapsed groups and frames around a node, as one undo step. */
export const unfoldAround = (id: string): void =>
	asOneStep(() => {
		for (const container of foldedAround(id)) changeNode(container, { collapsed: false })
	})

function centredOn(box: Rect, exactZoom: number): Viewport {
	// Rounded before the offset is worked out, or boards far from the origin would miss the centre.
	const zoom = Math.round(exactZoom * 100) / 100
	const centre = portAnchor(box)
	return { x: innerWidth / 2 - centre.x * zoom, y: innerHeight / 2 - centre.y * zoom, zoom }
}
