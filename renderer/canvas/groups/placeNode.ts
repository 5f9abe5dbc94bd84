import type { CanvasNode, Point } from '#shared'

/**
 * The node at a new place, in the container `parentId` or on the canvas itself. Nodes on the canvas have no `parentId`
 * key, as boards store them.
 */
export function placeNode({ parentId: _old, ...node }: CanvasNode, { x, y }: Point, parentId?: string): CanvasNode {
	return parentId ? { ...node, x, y, parentId } : { ...node, x, y }
}

/** The list with newer copies of some nodes; the list itself when there are none. */
export function replaceNodes(nodes: CanvasNode[], newer: readonly CanvasNode[]): CanvasNode[] {
	if (newer.length === 0) return nodes
	const byId = new Map(newer.map((node) => [node.id, node]))
	return nodes.map((node) => byId.get(node.id) ?? node)
}
