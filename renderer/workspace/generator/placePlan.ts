import { type Board, type CanvasNode, type PlannedOp, pickLayerForNodes } from '#shared'
import { applyCanvasOps } from '../../canvas/ops/applyCanvasOps'
import { placeTogether } from '../placeTogether'

const LINE_GAP = 60

/** Adds the nodes of a plan to the board, in a place that `placeTogether` finds. Returns their ids too. */
export function placePlan(board: Board, ops: readonly PlannedOp[]): { board: Board; addedIds: string[] } {
	const layerId = pickLayerForNodes(undefined, board.layers)
	const { nodes, edges } = applyCanvasOps(board, ops.map(withoutPlannedSize), { layerId })
	const known = new Set(board.nodes.map(({ id }) => id))
	const added = spreadLines(nodes.filter(({ id }) => !known.has(id)))
	const placed = placeTogether(added, board.nodes)
	return { board: { ...board, nodes: [...board.nodes, ...placed], edges }, addedIds: placed.map(({ id }) => id) }
}

/**
 * Removes the planned size of picture and film nodes, so that they get the usual one. An empty node would take the
 * usual size anyway as soon as the user selects it.
 */
function withoutPlannedSize(op: PlannedOp): PlannedOp {
	if (op.op !== 'add_node' || !['image', 'video'].includes(op.node.type)) return op
	const { width, height, ...node } = op.node
	return { ...op, node }
}

/** Moves rows of nodes down until no row overlaps the next one. */
function spreadLines(nodes: CanvasNode[]): CanvasNode[] {
	const places = new Map<number, number>()
	let free = Number.NEGATIVE_INFINITY
	for (const top of [...new Set(nodes.map(({ y }) => y))].toSorted((a, b) => a - b)) {
		const heights = nodes.filter(({ y }) => y === top).map(({ height }) => height)
		places.set(top, Math.max(top, free))
		free = places.get(top)! + Math.max(...heights) + LINE_GAP
	}
	return nodes.map((node) => ({ ...node, y: places.get(node.y)! }))
}
