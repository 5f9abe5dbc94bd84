import { type Board, boundsOf, type CanvasNode, isInsertableMacro, newNodeId, portAnchor } from '#shared'
import { readBoardJsonFile } from '../../canvas/export/boardJson'
import { readMacro } from '../../canvas/macros/macroTemplate'
import { completeBoard } from '../../canvas/workspace/completeBoard'
import { ipcClient } from '../../core/ipcClient'
import { hasDraft } from '../../nodes/overlay/promptState'
import { placeMacro } from '../macros/placeMacro'

/** Replaces the open board with that of a file, or with the nodes of a template. Returns the id of the node to show. */
export async function importBoardFile(
	file: Blob,
	change: (change: (board: Board) => Board) => Promise<void>,
): Promise<string | undefined> {
	const content = await readBoardJsonFile(file)
	const macro = isInsertableMacro(content) ? readMacro(content) : undefined
	const { nodes, edges, layers } = macro ? content : await withFreeIds(completeBoard(content))
	// A board needs at least one layer. If the file has none, the open board's layers stay.
	const hasLayers = Array.isArray(layers) && layers.length > 0
	let imported: readonly CanvasNode[] = []
	await change((board) => {
		const next = macro
			? placeMacro(macro, { ...board, nodes: [], edges: [] }).board
			: { ...board, nodes, edges, layers: hasLayers ? layers : board.layers }
		imported = next.nodes
		return next
	})
	return middleNode(imported)?.id
}

/**
 * Gives a node a new id if a node on another canvas has the same one. A node also gets a new id if the app holds an
 * unsent prompt under the old one, because that prompt would replace the one in the file. Other nodes keep their ids.
 */
async function withFreeIds(board: Board): Promise<Board> {
	const nodeIds = board.nodes.map(({ id }) => id)
	const taken = [...(await ipcClient.canvas.findIdsElsewhere.invoke({ nodeIds })), ...nodeIds.filter(hasDraft)]
	const newIds = new Map(taken.map((id) => [id, newNodeId()]))
	const idOf = (id: string) => newIds.get(id) ?? id
	return {
		...board,
		nodes: board.nodes.map((node) => ({
			...node,
			id: idOf(node.id),
			...(node.parentId && { parentId: idOf(node.parentId) }),
		})),
		edges: board.edges.map((edge) => ({ ...edge, sourceId: idOf(edge.sourceId), targetId: idOf(edge.targetId) })),
	}
}

/** The node nearest to the centre of the board. Nodes inside containers don't count. */
function middleNode(nodes: readonly CanvasNode[]): CanvasNode | undefined {
	const outer = nodes.filter(({ parentId }) => !parentId)
	const bounds = boundsOf(outer)
	if (!bounds) return undefined
	const centre = portAnchor(bounds)
	const distance = (node: CanvasNode) => {
		const { x, y } = portAnchor(node)
		return Math.hypot(x - centre.x, y - centre.y)
	}
	return outer.toSorted((a, b) => distance(a) - distance(b))[0]
}
