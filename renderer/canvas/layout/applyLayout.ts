import { absoluteRects, type CanvasNode, isContainer } from '#shared'
import { growAround, growGroups } from '../groups/fitContainers'
import type { Positions } from './layoutNodes'
import { groupValues } from './lists'

/** Writes a layout into the nodes, and grows their groups and frames to hold them. */
export function applyLayout(nodes: readonly CanvasNode[], positions: Positions): CanvasNode[] {
	const placed = nodes.map((node) => {
		const place = positions.get(node.id)
		return place && (place.x !== node.x || place.y !== node.y) ? { ...node, ...place } : node
	})
	return growAroundMoved(growGroups(placed), new Set(nodes))
}

/**
 * Grows the containers that the layout has moved nodes out of. Nodes may stick out on any side, because `treeLayout`
 * keeps their common centre.
 */
function growAroundMoved(nodes: CanvasNode[], unchanged: ReadonlySet<CanvasNode>): CanvasNode[] {
	const latest = new Map(nodes.map((node) => [node.id, node]))
	const childIds = groupValues(nodes, ({ id, parentId }) => [parentId, id])
	// Inner containers first: one that grows may itself stick out.
	for (const id of [...absoluteRects(nodes).keys()].reverse()) {
		const container = latest.get(id)!
		if (!isContainer(container)) continue
		const sticksOut = ({ x, y, width, height }: CanvasNode) =>
			x < 0 || y < 0 || x + width > container.width || y + height > container.height
		const children = (childIds.get(id) ?? []).map((childId) => latest.get(childId)!)
		if (!children.some((child) => !unchanged.has(child) && sticksOut(child))) continue
		for (const node of growAround(container, children)) latest.set(node.id, node)
	}
	return nodes.map((node) => latest.get(node.id)!)
}
