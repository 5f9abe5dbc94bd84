import type { RefObject } from 'react'
import { lodLevelAt } from '../nodes/lodLevel'
import { nameScale } from '../nodes/NameSize'
import { useView } from '../store'
import { centredOnNode, useFollowNode } from './useFollowNode'

const GAP_PX = 12
/** Where the node's name stands, at zoom 1: it can still be read and changed, and never gets smaller than that allows. */
const NAME_PX = 32
/** A bar whose node reaches out of the view at the top stays in it. */
const LOWEST_TOP_PX = 56

/** Keeps a bar above a node, wherever the view or a drag takes that, and so far inside the canvas. */
export function usePlaceAbove(bar: RefObject<HTMLElement | null>, nodeId: string, edgePx?: number): void {
	useFollowNode(bar, nodeId, (followed) => {
		const { node, zoom, size, canvas } = followed
		const room = lodLevelAt(zoom) < 2 ? NAME_PX * zoom * nameScale(zoom) : GAP_PX
		// The prompt bar stays above the canvas's toolbar, and this one above that.
		const { promptBarHeight } = useView.getState()
		const lowest = promptBarHeight ? canvas.freeHeight - promptBarHeight - 2 * GAP_PX : Number.POSITIVE_INFINITY
		const bottom = Math.max(Math.min(node.y - room, lowest), LOWEST_TOP_PX)
		const y = bottom - size.height
		return { x: centredOnNode(followed, y < canvas.name.bottom ? canvas.name.right : 0, edgePx), y }
	})
}
