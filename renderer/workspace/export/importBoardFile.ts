import type { Board, Layer } from '#shared'
import { readBoardJsonFile } from '../../canvas/export/boardJson'
import { middleNode } from '../placeTogether'

/** Puts the board of a file in place of the open one, and answers the node to show people. */
export async function importBoardFile(
	file: Blob,
	change: (change: (board: Board) => Board) => Promise<void>,
): Promise<string | undefined> {
	const { nodes, edges, layers } = await readBoardJsonFile(file)
	await change((board) => ({ ...board, nodes, edges, layers: someLayers(layers) ?? board.layers }))
	return middleNode(nodes)?.id
}

/** The canvas takes no board without layers. */
const someLayers = (layers: unknown): Layer[] | undefined =>
	Array.isArray(layers) && layers.length > 0 ? layers : undefined
