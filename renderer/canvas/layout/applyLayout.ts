import { absoluteRects, type CanvasNode } from '#shared'
import { childrenOf, growAround, growGroups } from '../groups/fitContainers'
import type { Positions } from './layoutNodes'

/** Writes a layout into the nodes and makes their groups hold them. */
export function applyLayout(nodes: readonly CanvasNode[], positions: Positions): CanvasNode[] {
	const placed = nodes.map((node) => {
		const place = positions.get(node.id)
		return place && (place.x !== node.x || place.y !== node.y) ? { ...node, ...place } : node
	})
	return growGroups(holdLeftAndTop(placed))
}

/** A layout keeps the centre of what it arranges, so children may end up left of their group or above it. */
function holdLeftAndTop(nodes: CanvasNode[]): CanvasNode[] {
	const groupIds = [...absoluteRects(nodes).values()]
		.filter(({ node }) => node.type === 'group')
		.map(({ node }) => node.id)
	// Inner groups first: one that moves may itself stick out.
	return groupIds.reduceRight((held, id) => {
		const sticksOut = childrenOf(held, id).some((child) => child.x < 0 || child.y < 0)
		return sticksOut ? growAround(held, id) : held
	}, nodes)
}
