import type { Board } from '#shared'
import { readBoardJsonFile } from '../../canvas/export/boardJson'
import { completeBoard } from '../../canvas/workspace/completeBoard'
import { middleNode } from '../placeTogether'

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
