import { type Board, type CanvasEdge, type CanvasNode, Failure, type Layer, reason } from '#shared'
import { saveToDownloads } from './saveToDownloads'

export interface CanvasExportFile {
	version: string
	/** ISO 8601, in UTC. */
	timestamp: string
	nodes: CanvasNode[]
	edges: CanvasEdge[]
	layers: Layer[]
}

export function serializeBoardExport(nodes: CanvasNode[], edges: CanvasEdge[], layers: Layer[]): string {
	const file: CanvasExportFile = { version: '1.0.0', timestamp: new Date().toISOString(), nodes, edges, layers }
	return JSON.stringify(file, null, 2)
}

export const downloadBoardJson = ({ nodes, edges, layers }: Board): Promise<string> =>
	saveToDownloads(
		'infinite-canvas-export.json',
		new Blob([serializeBoardExport(nodes, edges, layers)], { type: 'application/json' }),
	)

/**
 * Reads a board from a file that the user has picked. Only checks that `nodes` and `edges` are lists. Their items may
 * still be wrong, and `layers` may be missing.
 */
export async function readBoardJsonFile(file: Blob): Promise<Board> {
	const text = await file.text().catch((cause) => {
		throw new Failure(reason('fileUnreadable'), { cause })
	})
	const board = JSON.parse(text)
	if (!Array.isArray(board?.nodes) || !Array.isArray(board.edges)) throw new Failure(reason('noBoardFile'))
	return board
}
