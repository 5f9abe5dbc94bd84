import { type Board, type CanvasNode, modelKey, nodeModelRef } from '#shared'
import { currentNames } from '../providers/currentNames'

/**
 * The board with the names that vendors have for its nodes' models by now, so that people see what will be asked for.
 * A node whose model is gone for good has none: whoever serves its task makes it.
 */
export async function withCurrentModels(board: Board): Promise<Board> {
	const nameOf = await currentNames()
	const withCurrentModel = (node: CanvasNode): CanvasNode => {
		const { providerId, modelId } = nodeModelRef(node)
		if (!providerId || !modelId) return node
		const name = nameOf({ providerId, modelId })
		if (name === modelId) return node
		const { genModelKey: _key, providerId: _provider, model: _model, ...data } = node.data ?? {}
		return { ...node, data: name ? { ...data, genModelKey: modelKey(providerId, name) } : data }
	}
	// What is no record, in a damaged file, is dropped by the page.
	return { ...board, nodes: board.nodes.map((node) => node && withCurrentModel(node)) }
}
