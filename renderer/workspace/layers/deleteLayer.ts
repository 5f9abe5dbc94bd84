import type { Board } from '#shared'
import { ungroupNode } from '../../canvas/groups/wrapSelection'

/** Removes a layer and all nodes on it. Nodes of other layers that lie in its groups stay where they are. */
export function deleteLayer(board: Board, layerId: string): Board {
	const layers = board.layers.filter(({ id }) => id !== layerId)
	const parentIds = new Set(board.nodes.map(({ parentId }) => parentId))
	const removed = board.nodes.filter((node) => node.layerId === layerId)
	const removedIds = new Set(removed.map(({ id }) => id))
	const nodes = removed
		.filter(({ id }) => parentIds.has(id))
		.reduce((left, container) => ungroupNode(left, container.id).nodes, board.nodes)
		.filter(({ id }) => !removedIds.has(id))
	const edges = board.edges.filter(({ sourceId, targetId }) => !removedIds.has(sourceId) && !removedIds.has(targetId))
	const activeLayerId = board.activeLayerId === layerId ? layers[0]?.id : board.activeLayerId
	return { ...board, layers, nodes, edges, activeLayerId }
}
