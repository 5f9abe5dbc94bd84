import { boundsOf, type CanvasNode, type Point, type Rect } from '#shared'

const FRAME_MARGIN = 24
const GROUP_MARGIN = 16
const FRAME_TITLE_HEIGHT = 28
const GROUP_MIN_WIDTH = 80
const GROUP_MIN_HEIGHT = 48

type Fit = (container: CanvasNode, children: readonly CanvasNode[]) => Rect | undefined

/** Enlarges a frame to hold its contents, but never makes it smaller. */
export const fitFrameToChildren: Fit = ({ x, y, width, height }, children) => {
	const inside = boundsOf(children)
	if (!inside) return undefined
	return {
		x,
		y,
		width: Math.max(width, inside.right + FRAME_MARGIN),
		height: Math.max(height, inside.bottom + FRAME_MARGIN),
	}
}

/** Makes a group as large as its contents need. */
export const fitGroupToChildren: Fit = ({ x, y }, children) => {
	const inside = boundsOf(children)
	if (!inside) return undefined
	return {
		x,
		y,
		width: Math.max(GROUP_MIN_WIDTH, inside.right + GROUP_MARGIN),
		height: Math.max(GROUP_MIN_HEIGHT, inside.bottom + GROUP_MARGIN),
	}
}

export const childrenOf = (nodes: readonly CanvasNode[], parentId: string): CanvasNode[] =>
	nodes.filter((node) => node.parentId === parentId)

/** The list with one container resized to its children; the list itself when its size stays. */
export function refit(nodes: CanvasNode[], container: CanvasNode, boxFor: Fit): CanvasNode[] {
	const box = boxFor(container, childrenOf(nodes, container.id))
	if (!box || (box.width === container.width && box.height === container.height)) return nodes
	return nodes.map((node) => (node === container ? { ...node, width: box.width, height: box.height } : node))
}

const refitParent = (type: 'frame' | 'group', boxFor: Fit) => (nodes: CanvasNode[], childId: string) => {
	const parentId = nodes.find((node) => node.id === childId)?.parentId
	const parent = parentId ? nodes.find((node) => node.id === parentId) : undefined
	return parent?.type === type ? refit(nodes, parent, boxFor) : nodes
}

/** Fits the frame around a node to the frame's contents. Returns the new list of nodes, or the same if none changes. */
export const refitParentFrame = refitParent('frame', fitFrameToChildren)
/** Fits the group around a node to the group's contents. Returns the new list of nodes, or the same if none changes. */
export const refitParentGroup = refitParent('group', fitGroupToChildren)

const roomIn = ({ type }: CanvasNode) =>
	type === 'frame'
		? { margin: FRAME_MARGIN, titleHeight: FRAME_TITLE_HEIGHT }
		: { margin: GROUP_MARGIN, titleHeight: 0 }

/**
 * The place of a node that was dropped on a collapsed container. The user sees no place inside, so the node goes below
 * the others.
 */
export function placeInside(container: CanvasNode, children: readonly CanvasNode[]): Point {
	const { margin, titleHeight } = roomIn(container)
	return { x: margin, y: Math.max(titleHeight, boundsOf(children)?.bottom ?? 0) + margin }
}

/**
 * Grows a container to every side where a child sticks out or comes too near to the right or bottom border. To the left
 * and upwards the container itself moves, and its children move back by as much: they stay where they are on the canvas.
 * Answers the nodes that changed.
 */
export function growAround(container: CanvasNode, children: readonly CanvasNode[]): CanvasNode[] {
	const inside = boundsOf(children)
	if (!inside) return []
	const { margin, titleHeight } = roomIn(container)
	const shiftX = inside.x < 0 ? inside.x - margin : 0
	const shiftY = inside.y < titleHeight ? inside.y - titleHeight - margin : 0
	const width = Math.max(container.width, inside.right + margin)
	const height = Math.max(container.height, inside.bottom + margin)
	const isShifted = shiftX !== 0 || shiftY !== 0
	if (!isShifted && width === container.width && height === container.height) return []
	const grown = {
		...container,
		x: container.x + shiftX,
		y: container.y + shiftY,
		width: Math.round(width - shiftX),
		height: Math.round(height - shiftY),
	}
	return [grown, ...(isShifted ? children.map((node) => ({ ...node, x: node.x - shiftX, y: node.y - shiftY })) : [])]
}

/** Grows groups whose children reach over the right or bottom border; both sides then gain the margin. */
export function growGroups(nodes: CanvasNode[]): CanvasNode[] {
	const needed = new Map<string, { right: number; bottom: number }>()
	for (const { parentId, x, y, width, height } of nodes) {
		if (!parentId) continue
		const { right, bottom } = needed.get(parentId) ?? { right: 0, bottom: 0 }
		needed.set(parentId, { right: Math.max(right, x + width), bottom: Math.max(bottom, y + height) })
	}
	return nodes.map((node) => {
		const need = node.type === 'group' ? needed.get(node.id) : undefined
		if (!need || (need.right <= node.width && need.bottom <= node.height)) return node
		return {
			...node,
			width: Math.round(Math.max(node.width, need.right) + GROUP_MARGIN),
			height: Math.round(Math.max(node.height, need.bottom) + GROUP_MARGIN),
		}
	})
}
