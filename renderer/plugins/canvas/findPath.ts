import type { CanvasEdge, CanvasNode } from '#shared'

/** The ids along the shortest way that follows the edges; null when there is none. */
export function findPath(
	nodes: readonly CanvasNode[],
	edges: readonly CanvasEdge[],
	from: string,
	to: string,
): string[] | null {
	if (from === to) return [from]
	const known = new Set(nodes.map(({ id }) => id))
	const next = new Map<string, string[]>()
	for (const { sourceId, targetId } of edges) {
		if (known.has(sourceId) && known.has(targetId)) next.set(sourceId, [...(next.get(sourceId) ?? []), targetId])
	}
	/** Maps each reached node to the one from which it was reached first. */
	const cameFrom = new Map<string, string | undefined>(known.has(from) ? [[from, undefined]] : [])
	for (const id of cameFrom.keys()) {
		if (id === to) break
		for (const reached of next.get(id) ?? []) if (!cameFrom.has(reached)) cameFrom.set(reached, id)
	}
	if (!cameFrom.has(to)) return null
	const path: string[] = []
	for (let id: string | undefined = to; id !== undefined; id = cameFrom.get(id)) path.unshift(id)
	return path
}
