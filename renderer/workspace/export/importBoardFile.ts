import { type Board, boundsOf, type CanvasNode, isInsertableMacro, portAnchor } from '#shared'
import { readBoardJsonFile } from '../../canvas/export/boardJson'
import { readMacro } from '../../canvas/macros/macroTemplate'
import { completeBoard } from '../../canvas/workspace/completeBoard'
import { placeMacro } from '../macros/placeMacro'

/** Puts the board of a file, or the nodes of a template, in place of the open one, and answers the node to show people. */
export async function importBoardFile(
	file: Blob,
	change: (change: (board: Board) => Board) => Promise<void>,
): Promise<string | undefined> {
	const content = await readBoardJsonFile(file)
	const macro = isInsertableMacro(content) ? readMacro(content) : undefined
	const { nodes, edges, layers } = completeBoard(content)
	// The canvas takes no board without layers.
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
