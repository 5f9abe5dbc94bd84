import { absoluteRects, boundsOf, type CanvasNode, DEFAULT_LAYER_ID, newTimedId } from '#shared'
import { translateStored } from '../../core/locale'
import { placeNode } from './placeNode'

const CONTAINERS = {
	group: { margin: 16, titleSpace: 0 },
	frame: { margin: 40, titleSpace: 28 },
}
export type ContainerKind = keyof typeof CONTAINERS

/**
 * Puts the selected nodes into a new container around them. The container lies on the canvas itself, and is the last in
 * the list.
 */
export function wrapSelection(
	nodes: readonly CanvasNode[],
	selectedIds: readonly string[],
	kind: ContainerKind,
): CanvasNode[] {
	const rects = absoluteRects(nodes)
	const wrapped = new Map(selectedIds.flatMap((id) => (rects.has(id) ? [[id, rects.get(id)!]] : [])))
	const bounds = boundsOf(wrapped.values())
	if (!bounds) return [...nodes]

	const { margin, titleSpace } = CONTAINERS[kind]
	const [first] = wrapped.values()
	const container: CanvasNode = {
		id: newTimedId(kind),
		type: kind,
		label: translateStored(`${kind}Node.name`),
		x: Math.round(bounds.x - margin),
		y: Math.round(bounds.y - margin - titleSpace),
		width: Math.round(bounds.width + 2 * margin),
		height: Math.round(bounds.height + 2 * margin + titleSpace),
		layerId: first?.node.layerId ?? DEFAULT_LAYER_ID,
	}
	const inside = nodes.map((node) => {
		const box = wrapped.get(node.id)
		return box ? placeNode(node, { x: box.x - container.x, y: box.y - container.y }, container.id) : node
	})
	return [...inside, container]
}

/** Dissolves a container. Its children stay where they are, inside the outer container if there is one. */
export function ungroupNode(
	nodes: readonly CanvasNode[],
	containerId: string,
): { nodes: CanvasNode[]; removedId?: string } {
	const container = nodes.find((node) => node.id === containerId)
	if (!container) return { nodes: [...nodes] }
	const outer = nodes.find((node) => node.id === container.parentId && node !== container)
	const freed = nodes
		.filter((node) => node !== container)
		.map((node) =>
			node.parentId === containerId
				? placeNode(node, { x: node.x + container.x, y: node.y + container.y }, outer?.id)
				: node,
		)
	return { nodes: freed, removedId: containerId }
}
