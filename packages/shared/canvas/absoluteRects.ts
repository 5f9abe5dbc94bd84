import type { CanvasNode, Rect } from './board'

export interface AbsoluteRect extends Rect {
	node: CanvasNode
}

/**
 * Every node's box in canvas units, parents before their children. A node whose parent is missing is placed on the
 * canvas itself. Takes only linear time, because this runs each time nodes have changed.
 */
export function absoluteRects(nodes: readonly CanvasNode[]): Map<string, AbsoluteRect> {
	const ids = new Set(nodes.map((node) => node.id))
	const children = new Map<string, CanvasNode[]>()
	const roots: CanvasNode[] = []
	for (const node of nodes) {
		if (!node.parentId || node.parentId === node.id || !ids.has(node.parentId)) {
			roots.push(node)
			continue
		}
		const siblings = children.get(node.parentId)
		if (siblings) siblings.push(node)
		else children.set(node.parentId, [node])
	}

	const rects = new Map<string, AbsoluteRect>()
	const place = (root: CanvasNode) => {
		const pending = [root]
		for (let node = pending.pop(); node; node = pending.pop()) {
			if (rects.has(node.id)) continue
			const parent = node.parentId ? rects.get(node.parentId) : undefined
			const { width, height } = node
			rects.set(node.id, { x: (parent?.x ?? 0) + node.x, y: (parent?.y ?? 0) + node.y, width, height, node })
			const inside = children.get(node.id) ?? []
			for (let i = inside.length - 1; i >= 0; i--) pending.push(inside[i]!)
		}
	}
	roots.forEach(place)
	// Nodes that no root leads to have a cycle among their ancestors. The first node of the cycle is used as their root.
	if (rects.size < ids.size) parentCycles(nodes.filter((node) => !rects.has(node.id))).forEach(place)
	return rects
}

/** The nodes that are their own ancestors, in the order given. */
function parentCycles(nodes: CanvasNode[]): CanvasNode[] {
	const byId = new Map(nodes.map((node) => [node.id, node]))
	const parentOf = (node: CanvasNode) => byId.get(node.parentId ?? '')
	const climbedFrom = new Map<CanvasNode, CanvasNode>()
	const onCycle = new Set<CanvasNode>()
	for (const start of nodes) {
		let node: CanvasNode | undefined = start
		for (; node && !climbedFrom.has(node); node = parentOf(node)) climbedFrom.set(node, start)
		if (!node || climbedFrom.get(node) !== start) continue
		for (; node && !onCycle.has(node); node = parentOf(node)) onCycle.add(node)
	}
	return nodes.filter((node) => onCycle.has(node))
}
