import type { CanvasEdge, CanvasNode } from '#shared'
import type { Positions } from './layoutNodes'
import { groupValues, mean } from './lists'

const RING_SPACING = 240
const MIN_SINE = 0.05

/**
 * Places the nodes in rings around their common centre. A node's ring is its number of steps from the nodes where the
 * edges begin.
 */
export function circularLayout(nodes: readonly CanvasNode[], edges: readonly CanvasEdge[]): Positions {
	const depths = depthsFromSources(nodes, edges)
	const unreached = ([...depths.values()].at(-1) ?? -1) + 1 // the search visits the deepest nodes last
	const rings = groupValues(nodes, (node) => [depths.get(node.id) ?? unreached, node])

	const centreX = mean(nodes, (node) => node.x + node.width / 2)
	const centreY = mean(nodes, (node) => node.y + node.height / 2)

	const positions: Positions = new Map()
	for (const [depth, ring] of rings) {
		const radius = radiusOf(ring, depth)
		ring.forEach(({ id, width, height }, index) => {
			const angle = (index / ring.length) * 2 * Math.PI
			positions.set(id, {
				x: Math.round(centreX + radius * Math.cos(angle) - width / 2),
				y: Math.round(centreY + radius * Math.sin(angle) - height / 2),
			})
		})
	}
	return positions
}

/**
 * The radius of a ring. It grows with the depth, and with the number and size of the nodes. A lone node lies in the
 * centre.
 */
function radiusOf(ring: CanvasNode[], depth: number): number {
	if (ring.length === 1) return 0
	const diagonal = ring.reduce((largest, { width, height }) => Math.max(largest, Math.hypot(width, height)), 0)
	const fitting = diagonal / 2 / Math.max(MIN_SINE, Math.sin(Math.PI / ring.length))
	return Math.max(Math.max(depth, 0.5) * RING_SPACING, fitting)
}

function depthsFromSources(nodes: readonly CanvasNode[], edges: readonly CanvasEdge[]): Map<string, number> {
	const targets = groupValues(edges, ({ sourceId, targetId }) => [sourceId, targetId])
	const entered = new Set(edges.map((edge) => edge.targetId))
	const sources = nodes.filter((node) => !entered.has(node.id))
	const depths = new Map((sources.length > 0 ? sources : nodes.slice(0, 1)).map((node) => [node.id, 0]))
	// The loop also visits entries that are added meanwhile, so the map is the queue of a breadth-first search.
	for (const [id, depth] of depths) {
		for (const target of targets.get(id) ?? []) if (!depths.has(target)) depths.set(target, depth + 1)
	}
	return depths
}
