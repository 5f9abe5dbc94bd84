import { type Board, boundsOf, type CanvasNode, pickActiveLayer, portAnchor, type Rect } from '#shared'
import { instantiateMacro } from '../../canvas/macros/instantiateMacro'
import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import { findFreePlace } from '../../canvas/schemas/findFreeSlot'

const FIRST_PLACE = { x: 200, y: 200 }

/** The board with the template on it, clear of all else and on a layer that is shown, and the node to show people. */
export function placeMacro(macro: MacroTemplate, board: Board): { board: Board; shownId?: string } {
	const { nodes, edges, layers, activeLayerId } = board
	const visible = layers.filter((layer) => layer.visible)
	const layerId = pickActiveLayer(activeLayerId, visible.length > 0 ? visible : layers)
	const { newNodes, newEdges } = instantiateMacro(macro, { x: 0, y: 0 }, layerId)
	const outer = newNodes.filter((node) => !node.parentId)
	const bounds = boundsOf(outer)
	if (!bounds) return { board }
	const place = findFreePlace({ ...bounds, ...FIRST_PLACE }, nodes)
	const [dx, dy] = [place.x - bounds.x, place.y - bounds.y]
	const placed = newNodes.map((node) => (node.parentId ? node : { ...node, x: node.x + dx, y: node.y + dy }))
	return {
		board: { ...board, nodes: [...nodes, ...placed], edges: [...edges, ...newEdges] },
		shownId: middleOne(outer, bounds)?.id,
	}
}

function middleOne(nodes: readonly CanvasNode[], bounds: Rect): CanvasNode | undefined {
	const centre = portAnchor(bounds)
	const distance = (node: CanvasNode) => {
		const { x, y } = portAnchor(node)
		return Math.hypot(x - centre.x, y - centre.y)
	}
	return nodes.toSorted((a, b) => distance(a) - distance(b))[0]
}
