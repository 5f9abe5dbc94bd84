import type { CanvasEdge, CanvasNode } from './board'

/** Whether other nodes can lie in this one. */
export const isContainer = (node: CanvasNode): boolean => node.type === 'group' || node.type === 'frame'

/** The given ids and those of every node nested below them. */
export function descendantIds(nodes: readonly CanvasNode[], ids: Iterable<string>): Set<string> {
	const children = new Map<string, string[]>()
	for (const { id, parentId } of nodes) {
		if (!parentId) continue
		const siblings = children.get(parentId)
		if (siblings) siblings.push(id)
		else children.set(parentId, [id])
	}
	const found = new Set(ids)
	// The loop also visits ids that are added meanwhile. A set has each id only once, so a cycle of parents ends.
	for (const id of found) for (const child of children.get(id) ?? []) found.add(child)
	return found
}

/** Removes nodes with everything nested in them and every edge that touches any of it. */
export function removeNodesCascade(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	ids: Iterable<string>,
): { nodes: CanvasNode[]; edges: CanvasEdge[] } {
	const removed = descendantIds(nodes, ids)
	return {
		nodes: nodes.filter((node) => !removed.has(node.id)),
		edges: edges.filter((edge) => !removed.has(edge.sourceId) && !removed.has(edge.targetId)),
	}
}
