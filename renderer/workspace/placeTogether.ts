import { boundsOf, type CanvasNode, type Point } from '#shared'
import { findFreePlace } from '../canvas/schemas/findFreeSlot'

const isOuter = ({ parentId }: CanvasNode): boolean => !parentId

/** Moves new nodes as one block to `place`, if given, and from there downwards in search of a free place. */
export function placeTogether(added: CanvasNode[], nodes: readonly CanvasNode[], place?: Point): CanvasNode[] {
	const bounds = boundsOf(added.filter(isOuter))
	if (!bounds) return added
	const free = findFreePlace({ ...bounds, ...place }, nodes)
	const [dx, dy] = [free.x - bounds.x, free.y - bounds.y]
	return added.map((node) => (isOuter(node) ? { ...node, x: node.x + dx, y: node.y + dy } : node))
}
