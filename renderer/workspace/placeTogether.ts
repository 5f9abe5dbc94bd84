import { boundsOf, type CanvasNode, type Point, portAnchor } from '#shared'
import { findFreePlace } from '../canvas/schemas/findFreeSlot'

const isOuter = ({ parentId }: CanvasNode): boolean => !parentId

/** Moves new nodes together, from where they are or from `place`, until they cover nothing on the board. */
export function placeTogether(added: CanvasNode[], nodes: readonly CanvasNode[], place?: Point): CanvasNode[] {
	const bounds = boundsOf(added.filter(isOuter))
	if (!bounds) return added
	const free = findFreePlace({ ...bounds, ...place }, nodes)
	const [dx, dy] = [free.x - bounds.x, free.y - bounds.y]
	return added.map((node) => (isOuter(node) ? { ...node, x: node.x + dx, y: node.y + dy } : node))
}

/** The one in the middle of them: who shows it, shows the others around it. */
export function middleNode(nodes: readonly CanvasNode[]): CanvasNode | undefined {
	const outer = nodes.filter(isOuter)
	const bounds = boundsOf(outer)
	if (!bounds) return undefined
	const centre = portAnchor(bounds)
	const distance = (node: CanvasNode) => {
		const { x, y } = portAnchor(node)
		return Math.hypot(x - centre.x, y - centre.y)
	}
	return outer.toSorted((a, b) => distance(a) - distance(b))[0]
}
