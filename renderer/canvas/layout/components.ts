import type { CanvasEdge, CanvasNode } from '#shared'
import { groupValues } from './lists'

export interface Component {
	nodes: CanvasNode[]
	/** For each node, the nodes that lead to it, in the order of the edges. A node with two edges is listed twice. */
	predecessors: Map<string, CanvasNode[]>
	successors: Map<string, CanvasNode[]>
}

/** The connected parts, each in the order of a search that starts from its first node. */
export function componentsOf(nodes: readonly CanvasNode[], edges: readonly CanvasEdge[]): Component[] {
	const byId = new Map(nodes.map((node) => [node.id, node]))
	const node = (id: string) => byId.get(id)!
	const successors = groupValues(edges, ({ sourceId, targetId }) => [sourceId, node(targetId)])
	const predecessors = groupValues(edges, ({ sourceId, targetId }) => [targetId, node(sourceId)])
	const ends = edges.flatMap(({ sourceId, targetId }) => [
		[sourceId, targetId],
		[targetId, sourceId],
	])
	const neighbours = groupValues(ends, ([from, to]) => [from!, node(to!)])

	const seen = new Set<CanvasNode>()
	return nodes.flatMap((start) => {
		if (seen.has(start)) return []
		const found = new Set([start])
		for (const one of found) for (const next of neighbours.get(one.id) ?? []) found.add(next)
		for (const one of found) seen.add(one)
		return [{ nodes: [...found], predecessors, successors }]
	})
}
