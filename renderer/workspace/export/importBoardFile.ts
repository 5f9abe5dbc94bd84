import { type Board, boundsOf, type CanvasNode, portAnchor } from '#shared'
import { readBoardJsonFile } from '../../canvas/export/boardJson'
import { completeBoard } from '../../canvas/workspace/completeBoard'

/** Puts the board of a file in place of the open one, and answers the node to show people. */
export async function importBoardFile(
	file: Blob,
	change: (change: (board: Board) => Board) => Promise<void>,
): Promise<string | undefined> {
	const { nodes, edges, layers } = completeBoard(await readBoardJsonFile(file))
	// The canvas takes no board without layers.
	const hasLayers = Array.isArray(layers) && layers.length > 0
	await change((board) => ({ ...board, nodes, edges, layers: hasLayers ? layers : board.layers }))
	return middleNode(nodes)?.id
}

/** The one in the middle of them: who shows it, shows the others around it. */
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
