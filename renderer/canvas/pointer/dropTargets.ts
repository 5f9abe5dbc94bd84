import { type AbsoluteRect, type CanvasNode, descendantIds, isContainer, type Point, type Rect } from '#shared'
import { childrenOf, placeInside } from '../groups/fitContainers'
import { boardIndex, nodeElements, useCanvas } from '../store'
import type { NodePatch } from '../view/callbacks'
import { hiddenNodeIds, hitTestTopmost } from '../view/culling'

/**
 * The area in which a node is visible, so that something can be dropped on it. For a collapsed group or frame this is
 * its strip.
 */
export function drawnArea({ node, ...box }: AbsoluteRect): Rect | undefined {
	const { nodes, layers } = useCanvas.getState()
	if (boardIndex(nodes).folded.has(node.id) || hiddenNodeIds(nodes, layers).has(node.id)) return undefined
	if (!node.collapsed || !isContainer(node)) return box
	const strip = nodeElements.get(node.id)
	return strip && { ...box, width: strip.offsetWidth, height: strip.offsetHeight }
}

/** The node that can be seen at a point of the canvas. If several lie there, the last one in `boxes`. */
export function seenNodeAt({ x, y }: Point, isPassedOver: (node: CanvasNode) => boolean): CanvasNode | undefined {
	const areas = [...boardIndex().boxes.values()].flatMap((box) => {
		const area = drawnArea(box)
		return area ? { ...area, node: box.node } : []
	})
	return hitTestTopmost(areas, x, y, isPassedOver)?.node
}

/**
 * Returns the change that puts a dropped node into the frame under its centre, or takes it out of its old frame.
 * `undefined` if its frame stays the same. If another node lies under the centre, the dropped one belongs to no frame.
 * A collapsed frame also takes the node if only the pointer is over it. Such a frame is drawn as a narrow strip, which
 * the centre of a node easily misses.
 */
export function frameDrop(id: string, pointer: Point): Pick<NodePatch, 'parentId' | 'x' | 'y'> | undefined {
	const { nodes } = useCanvas.getState()
	const { boxes } = boardIndex(nodes)
	const dropped = boxes.get(id)
	if (!dropped) return undefined

	const held = descendantIds(nodes, [id])
	const centre = { x: dropped.x + dropped.width / 2, y: dropped.y + dropped.height / 2 }
	const seenAt = (point: Point) => seenNodeAt(point, (node) => held.has(node.id))
	const pointed = seenAt(pointer)
	const hit = isFrame(pointed) && pointed.collapsed ? pointed : seenAt(centre)
	const frame = isFrame(hit) ? boxes.get(hit.id) : undefined
	const parent = boxes.get(dropped.node.parentId ?? '')?.node
	if (!(frame || isFrame(parent)) || frame?.node === parent) return undefined
	if (frame?.node.collapsed)
		return { parentId: frame.node.id, ...placeInside(frame.node, childrenOf(nodes, frame.node.id)) }
	return {
		parentId: frame?.node.id,
		x: Math.round(dropped.x - (frame?.x ?? 0)),
		y: Math.round(dropped.y - (frame?.y ?? 0)),
	}
}

const isFrame = (node: CanvasNode | undefined): node is CanvasNode => node?.type === 'frame'
