import { type Board, type CanvasNode, modelKey, nodeModelRef } from '#shared'
import { modelNameLookup } from '../providers/modelNameLookup'

/**
 * The board with the current names of its nodes' models, because vendors rename them. A node whose model no longer
 * exists gets none, so the usual model for its task is used.
 */
export async function withCurrentModels(board: Board): Promise<Board> {
	const nameOf = await modelNameLookup()
	const withCurrentModel = (node: CanvasNode): CanvasNode => {
		const { providerId, modelId } = nodeModelRef(node)
		if (!providerId || !modelId) return node
		const name = nameOf({ providerId, modelId })
		if (name === modelId) return node
		const { genModelKey: _key, providerId: _provider, model: _model, ...data } = node.data ?? {}
		return { ...node, data: name ? { ...data, genModelKey: modelKey(providerId, name) } : data }
	}
	// In a damaged file a node may be `null`. The page drops such nodes.
	return { ...board, nodes: board.nodes.map((node) => node && withCurrentModel(node)) }
}
