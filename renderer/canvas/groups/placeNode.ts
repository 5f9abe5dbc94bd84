import type { CanvasNode, Point } from '#shared'

/** The node at a place in a container, or on the canvas itself: then without a `parentId` key, as boards store it. */
export function placeNode({ parentId: _old, ...node }: CanvasNode, { x, y }: Point, parentId?: string): CanvasNode {
	return parentId ? { ...node, x, y, parentId } : { ...node, x, y }
}
