/*
 * Takes a file out of a node by cutting the wires that bring it. Sources are compared by the file
 * they lend or are still making.
 */
import { lentTo } from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { deleteEdge } from '../../canvas/workspace/actions/changeBoard'
import { asOneStep } from '../../canvas/workspace/steps'
import { assetSoonOf, sourceNodes } from './upstreamAssets'

/** Deletes the wires that bring this file into the node. */
export function unwire(nodeId: string, assetUrl: string): void {
	const board = useCanvas.getState()
	const node = nodeById(nodeId)
	if (!node) return
	const lenders = sourceNodes(nodeId, board).filter(
		(source) => lentTo(node, source, assetSoonOf(source))?.assetUrl === assetUrl,
	)
	const ids = new Set(lenders.map(({ id }) => id))
	const wires = board.edges.filter(({ sourceId, targetId }) => targetId === nodeId && ids.has(sourceId))
	// Several nodes may lend the same file, so all their wires go in one step.
	asOneStep(() => {
		for (const { id } of wires) deleteEdge(id)
	})
}
