import {
	boundsOf,
	type CanvasNode,
	DEFAULT_PROMPT_BAR_HEIGHT,
	descendantIds,
	focusViewport,
	type Rect,
	type Viewport,
} from '#shared'
import { freeHeight, freeWidth } from '../overlays/surroundings'
import {
	boardIndex,
	setCamera,
	setSelectedNodeIds,
	useCamera,
	useCanvas,
	useCanvasBox,
	useView,
	zoomAbout,
} from '../store'

const FOCUS_ANIMATION_MS = 300
/** The height of a node's name, which stands between the node and its toolbar. */
const NAME_PX = 20

let frame = 0
/** Ends the animation of the view, such as when the user takes hold of it. Any change of the camera ends it too. */
export const stopCamera = (): void => cancelAnimationFrame(frame)

export function animateCamera(target: Viewport): void {
	stopCamera()
	const start = useCamera.getState()
	const { width, height } = useCanvasBox.getState()
	const centre = { x: width / 2, y: height / 2 }
	const duration = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : FOCUS_ANIMATION_MS
	const began = performance.now()
	let latest = start
	const step = () => {
		if (useCamera.getState() !== latest) return
		const t = duration ? Math.min((performance.now() - began) / duration, 1) : 1
		const eased = 1 - (1 - t) ** 3
		const between = (key: keyof Viewport) => start[key] + (target[key] - start[key]) * eased
		const view = { x: between('x'), y: between('y'), zoom: between('zoom') }
		setCamera(zoomAbout(view, view.zoom, centre))
		latest = useCamera.getState()
		if (t < 1) frame = requestAnimationFrame(step)
	}
	step()
}

/**
 * Shows a box large, above the prompt bar. Waits until the bar of a node that was just selected is drawn and measured.
 */
function showBox(box: Rect, barHeight?: number): void {
	queueMicrotask(() => {
		const container = { width: freeWidth(), height: freeHeight() - NAME_PX }
		const promptBarHeight = barHeight ?? useView.getState().promptBarHeight ?? 0
		const view = focusViewport({ box, container, promptBarHeight, zoom: useCamera.getState().zoom })
		animateCamera({ ...view, y: view.y + NAME_PX })
	})
}

/** Selects one node and brings the view onto it. */
export function focusNode(id: string): void {
	const box = boardIndex().boxes.get(id)
	if (!box) return
	setSelectedNodeIds([id])
	useView.setState({ focusedNodeId: id })
	showBox(box)
}

/**
 * Selects one node, and brings the view onto it if a part of the node lies outside the view or under the prompt bar.
 * The view stays where it is if the node is too large to fit at this zoom.
 */
export function uncoverNode(id: string): void {
	const box = boardIndex().boxes.get(id)
	if (!box) return
	setSelectedNodeIds([id])
	// Before the microtask, `promptBarHeight` is that of the previous node. A bar with references is higher.
	queueMicrotask(() => {
		const { zoom } = useCamera.getState()
		const [width, height] = [freeWidth(), heightAboveBar()]
		if (box.width * zoom <= width && box.height * zoom <= height && !isWithin(box, width, height)) showBox(box)
	})
}

const heightAboveBar = (): number => freeHeight() - (useView.getState().promptBarHeight ?? DEFAULT_PROMPT_BAR_HEIGHT)

/**
 * Selects the node `id`, which shows a result of the node `makerId`, and brings all of it into view. If the maker isn't
 * in view, the user is looking at another part of the canvas, so neither the selection nor the view changes.
 */
export function showMade(id: string, makerId: string): void {
	const { boxes } = boardIndex()
	const [box, maker] = [boxes.get(id), boxes.get(makerId)]
	if (!box || !maker || !isInSight(maker)) return
	setSelectedNodeIds([id])
	if (!isWithin(box, freeWidth(), heightAboveBar())) showBox(box)
}

/**
 * Brings the view onto nodes if it doesn't show all of them completely. Unlike `uncoverNode`, leaves no room for a
 * prompt bar.
 */
export function uncoverNodes(ids: readonly string[]): void {
	const { boxes } = boardIndex()
	const bounds = boundsOf(ids.flatMap((id) => boxes.get(id) ?? []))
	if (bounds && !isWithin(bounds, freeWidth(), freeHeight())) showBox(bounds, 0)
}

/** Whether all of the box lies in the upper left part of the canvas that has this width and height. */
function isWithin(box: Rect, width: number, height: number): boolean {
	const { x, y, zoom } = useCamera.getState()
	const [left, top] = [box.x * zoom + x, box.y * zoom + y]
	return left >= 0 && top >= 0 && left + box.width * zoom <= width && top + box.height * zoom <= height
}

export function isInSight(box: Rect): boolean {
	const { x, y, zoom } = useCamera.getState()
	const [left, top] = [box.x * zoom + x, box.y * zoom + y]
	return left < freeWidth() && top < freeHeight() && left + box.width * zoom > 0 && top + box.height * zoom > 0
}

/** Shows a frame with everything in it. */
export function zoomToFitFrame(frame: CanvasNode): void {
	const { boxes } = boardIndex()
	const inside = [...descendantIds(useCanvas.getState().nodes, [frame.id])].flatMap((id) => boxes.get(id) ?? [])
	const bounds = boundsOf(inside)
	if (bounds) showBox(bounds)
}

/**
 * Focuses the selected node if it is the only one. Also brings the view onto a focused node whose size has changed,
 * except while the user drags, resizes or draws a marquee.
 */
export function followSelection(): () => void {
	return useCanvas.subscribe((now, before) => {
		if (now.selectedNodeIds !== before.selectedNodeIds) {
			const [id, ...others] = now.selectedNodeIds
			focus(others.length === 0 ? id : undefined)
		}
		const { focusedNodeId: id, resizedNodeId, draggedNodeId, marquee } = useView.getState()
		if (!id || resizedNodeId || draggedNodeId || marquee || now.nodes === before.nodes) return
		const box = boardIndex(now.nodes).boxes.get(id)
		const seen = boardIndex(before.nodes).boxes.get(id)
		if (box && seen && (box.width !== seen.width || box.height !== seen.height)) focusNode(id)
	})
}

export function focus(id: string | undefined): void {
	const { focusedNodeId, refTargetId } = useView.getState()
	if (id === focusedNodeId) return
	useView.setState({ focusedNodeId: id, refTargetId: refTargetId === id ? refTargetId : undefined })
}
