import { boundsOf, type CanvasNode, type Point } from '#shared'
import { findFreePlace } from '../canvas/schemas/findFreeSlot'

/** Names lie above their nodes and grow as the user zooms out. Down to a zoom of 25%, they fit into this gap. */
const NAMES_GAP = 100

const isOuter = ({ parentId }: CanvasNode): boolean => !parentId

/** Moves new nodes as one block to `place`, if given, and from there downwards in search of a free place. */
export function placeTogether(added: CanvasNode[], nodes: readonly CanvasNode[], place?: Point): CanvasNode[] {
	const bounds = boundsOf(added.filter(isOuter))
	if (!bounds) return added
	const free = findFreePlace({ ...bounds, ...place }, nodes, NAMES_GAP)
	const [dx, dy] = [free.x - bounds.x, free.y - bounds.y]
	return added.map((node) => (isOuter(node) ? { ...node, x: node.x + dx, y: node.y + dy } : node))
}
