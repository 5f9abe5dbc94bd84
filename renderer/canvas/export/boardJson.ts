import type { CanvasEdge, CanvasNode, Layer } from '#shared'
import { offerDownload } from './offerDownload'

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

export function downloadBoardJson(
	nodes: CanvasNode[],
	edges: CanvasEdge[],
	layers: Layer[],
	fileName = 'infinite-canvas-export.json',
): void {
	offerDownload(fileName, new Blob([serializeBoardExport(nodes, edges, layers)], { type: 'application/json' }))
}

/** Checks only the outline of a picked file; its nodes and edges may be anything. */
export async function readBoardJsonFile(file: Blob): Promise<Pick<CanvasExportFile, 'nodes' | 'edges'>> {
	const text = await file.text().catch((cause) => {
		throw new Error('Failed to read file', { cause })
	})
	const board = JSON.parse(text)
	if (!Array.isArray(board?.nodes) || !Array.isArray(board.edges)) throw new Error('Invalid project JSON structure')
	return board
}
