import type { Point, PortSide, Rect, Viewport } from './board'

export const MIN_ZOOM = 0.1
export const MAX_ZOOM = 5
export const FOCUS_MIN_ZOOM = 1.25

/** The room in pixels that is left for the prompt bar while none is shown. */
export const DEFAULT_PROMPT_BAR_HEIGHT = 168
/** Kept free around a focused node, in pixels: the toolbar above, the prompt bar's margins below, both sides. */
const FOCUS_TOP = 76
const FOCUS_BOTTOM = 24 + 12
const FOCUS_SIDES = 48
const FOCUS_MIN_AREA = 120

export const clampZoom = (zoom: number): number => Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, zoom))

/** The canvas point under a pointer. */
export const screenToCanvasPoint = (
	pointer: { clientX: number; clientY: number },
	viewport: Viewport,
	container: { left: number; top: number },
): Point => ({
	x: (pointer.clientX - container.left - viewport.x) / viewport.zoom,
	y: (pointer.clientY - container.top - viewport.y) / viewport.zoom,
})

/** The point where edges meet a side of a node's box. Without a side, the centre of the box. */
export function portAnchor({ x, y, width, height }: Rect, side?: PortSide): Point {
	const horizontal = { left: 0, right: 1, top: 0.5, bottom: 0.5 }
	const vertical = { left: 0.5, right: 0.5, top: 0, bottom: 1 }
	return {
		x: x + width * (side ? horizontal[side] : 0.5),
		y: y + height * (side ? vertical[side] : 0.5),
	}
}

export interface Bounds extends Rect {
	right: number
	bottom: number
}

/** The box around all `boxes`. `undefined` if there are none. */
export function boundsOf(boxes: Iterable<Rect>): Bounds | undefined {
	let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
	for (const { x, y, width, height } of boxes) {
		left = Math.min(left, x)
		top = Math.min(top, y)
		right = Math.max(right, x + width)
		bottom = Math.max(bottom, y + height)
	}
	return left === Infinity ? undefined : { x: left, y: top, width: right - left, height: bottom - top, right, bottom }
}

export interface FocusRequest {
	/** The node's absolute box. */
	box: Rect
	container: { width: number; height: number }
	promptBarHeight?: number
	zoom: number
}

/** The view that shows one node large above the prompt bar. Only zooms out if the node wouldn't fit otherwise. */
export function focusViewport({ box, container, promptBarHeight, zoom }: FocusRequest): Viewport {
	const bottom = container.height - FOCUS_BOTTOM - (promptBarHeight ?? DEFAULT_PROMPT_BAR_HEIGHT)
	const areaHeight = Math.max(FOCUS_MIN_AREA, bottom - FOCUS_TOP)
	const areaWidth = Math.max(FOCUS_MIN_AREA, container.width - FOCUS_SIDES)
	const fittingZoom = Math.min(areaWidth / box.width, areaHeight / box.height)
	const focusZoom = clampZoom(Math.min(Math.max(zoom, FOCUS_MIN_ZOOM), fittingZoom))
	const centre = portAnchor(box)
	return {
		x: container.width / 2 - centre.x * focusZoom,
		y: FOCUS_TOP + areaHeight / 2 - centre.y * focusZoom,
		zoom: focusZoom,
	}
}
