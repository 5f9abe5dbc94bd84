import { useCanvas } from '../../canvas/store'
import { deleteEdge } from '../../canvas/workspace/actions/changeBoard'
import { assetSoonOf, sourceNodes } from './upstreamAssets'

/** Deletes the wires by which a node goes by this file. */
export function unwire(nodeId: string, assetUrl: string): void {
	const board = useCanvas.getState()
	const lenders = sourceNodes(nodeId, board).filter((source) => assetSoonOf(source)?.assetUrl === assetUrl)
	const ids = new Set(lenders.map(({ id }) => id))
	for (const { id, sourceId, targetId } of board.edges) if (targetId === nodeId && ids.has(sourceId)) deleteEdge(id)
}
