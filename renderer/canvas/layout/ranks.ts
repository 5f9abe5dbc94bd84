import type { CanvasNode } from '#shared'

/**
 * The length of the longest path to each node, from a node without incoming edges. Where a path returns to one of its
 * own nodes, it starts again at 0, so cycles end. Nodes of the type `start` always get 0.
 */
export function ranksOf(
	nodes: readonly CanvasNode[],
	predecessors: ReadonlyMap<string, readonly CanvasNode[]>,
): Map<string, number> {
	const ranks = new Map<string, number>()
	for (const node of nodes) if (!ranks.has(node.id)) climb(node.id, predecessors, ranks)
	for (const node of nodes) if (node.type === 'start') ranks.set(node.id, 0)
	return ranks
}

/** A depth-first search without recursion, because a long row of nodes would overflow the call stack. */
function climb(
	startId: string,
	predecessors: ReadonlyMap<string, readonly CanvasNode[]>,
	ranks: Map<string, number>,
): void {
	const path = [{ id: startId, next: 0, rank: 0 }]
	const onPath = new Set([startId])
	for (let at = path.at(-1); at; at = path.at(-1)) {
		const before = predecessors.get(at.id)?.[at.next]
		if (!before) {
			ranks.set(at.id, at.rank)
			onPath.delete(at.id)
			path.pop()
			continue
		}
		const rank = onPath.has(before.id) ? 0 : ranks.get(before.id)
		if (rank === undefined) {
			path.push({ id: before.id, next: 0, rank: 0 })
			onPath.add(before.id)
			continue
		}
		at.rank = Math.max(at.rank, rank + 1)
		at.next++
	}
}
