import type { RefObject } from 'react'
import { lodLevelAt } from '../nodes/lodLevel'
import { nameScale } from '../nodes/NameSize'
import { useView } from '../store'
import { centredOnNode, EDGE_PX, useFollowNode } from './useFollowNode'

const GAP_PX = 12
/** The room for the node's name at zoom 1, so that the name can be read and edited below the bar. */
const NAME_PX = 32
/**
 * The least distance of the bar's lower edge from the top of the canvas. So the bar stays in view if the upper part of
 * its node is out of view.
 */
const MIN_BOTTOM_PX = 56

/**
 * Keeps a bar above a node while the view or the node moves. `edgePx` is the bar's least distance from the sides of the
 * canvas and from the canvas's name.
 */
export function usePlaceAbove(bar: RefObject<HTMLElement | null>, nodeId: string, edgePx = EDGE_PX): void {
	useFollowNode(bar, nodeId, (followed) => {
		const { node, zoom, size, canvas } = followed
		const room = lodLevelAt(zoom) < 2 ? NAME_PX * zoom * nameScale(zoom) : GAP_PX
		const { promptBarHeight } = useView.getState()
		const lowest = Math.min(
			// The prompt bar stays above the canvas's toolbar, and this bar stays above the prompt bar.
			promptBarHeight ? canvas.freeHeight - promptBarHeight - 2 * GAP_PX : Number.POSITIVE_INFINITY,
			// A bar that is too wide to fit beside the side panel stays above it, so that the panel doesn't cover the bar.
			edgePx + size.width > canvas.width ? canvas.heightAbovePanel - GAP_PX : Number.POSITIVE_INFINITY,
		)
		const bottom = Math.max(Math.min(node.y - room, lowest), MIN_BOTTOM_PX)
		const y = bottom - size.height
		const start = y < canvas.name.bottom ? canvas.name.right : 0
		return { x: Math.max(centredOnNode(followed, start, edgePx), start + edgePx), y }
	})
}
