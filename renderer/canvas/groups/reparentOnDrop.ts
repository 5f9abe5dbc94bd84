import { type AbsoluteRect, absoluteRects, type CanvasNode, descendantIds, isContainer, type Rect } from '#shared'
import { childrenOf, fitGroupToChildren, growAround, placeInside, refit } from './fitContainers'
import { placeNode, replaceNodes } from './placeNode'

/** Returns the area where a dropped node joins the group. `undefined` if the node can't join it. */
export type DropAreaOf = (group: AbsoluteRect) => Rect | undefined

/**
 * Puts a dropped node into the group that it overlaps most, or takes it out of its group if it overlaps none. A group
 * grows around a node that joins, and shrinks when one leaves. A dropped group or frame joins no other. Returns the
 * given list itself if nothing has changed.
 */
export function reparentOnDrop(
	nodes: CanvasNode[],
	droppedId: string,
	dropAreaOf: DropAreaOf = (group) => group,
): CanvasNode[] {
	const rects = absoluteRects(nodes)
	const dropped = rects.get(droppedId)
	if (!dropped || isContainer(dropped.node)) return nodes

	const held = descendantIds(nodes, [droppedId])
	let target: AbsoluteRect | undefined
	let largest = 0
	for (const node of nodes) {
		if (node.type !== 'group' || held.has(node.id)) continue
		const group = rects.get(node.id)!
		const area = overlap(dropped, dropAreaOf(group))
		if (area > largest) [target, largest] = [group, area]
	}

	const oldParent = rects.get(dropped.node.parentId ?? '')?.node
	const leaves = oldParent?.type === 'group' && oldParent !== target?.node
	let result = nodes
	if (target ? target.node !== oldParent : leaves) {
		const origin = target ?? { x: 0, y: 0 }
		const place = target?.node.collapsed
			? placeInside(target.node, childrenOf(nodes, target.node.id))
			: { x: dropped.x - origin.x, y: dropped.y - origin.y }
		const moved = placeNode(dropped.node, place, target?.node.id)
		result = nodes.map((node) => (node === dropped.node ? moved : node))
	}
	if (target) result = replaceNodes(result, growAround(target.node, childrenOf(result, target.node.id)))
	// Looked up again, because `growAround` may have replaced the old parent's record if one group lies in the other.
	const left = leaves && result.find((node) => node.id === oldParent.id)
	return left ? refit(result, left, fitGroupToChildren) : result
}

function overlap(a: Rect, b: Rect | undefined): number {
	if (!b) return 0
	const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
	const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
	return width > 0 && height > 0 ? width * height : 0
}
