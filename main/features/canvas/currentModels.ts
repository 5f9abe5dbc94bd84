import { currentModel } from '#ai'
import { type Board, type CanvasNode, type ModelKey, modelKey, nodeModelRef } from '#shared'
import { listProviders } from '../providers/store'

/**
 * The board with the names that vendors have for its nodes' models by now, so that people see what will be asked for.
 * A node whose model is gone for good has none: whoever serves its task makes it.
 */
export async function withCurrentModels(board: Board | null): Promise<Board | null> {
	if (!Array.isArray(board?.nodes)) return board
	const providers = await listProviders().catch(() => [])
	/** Each is looked up once: boards have thousands of nodes. */
	const current = new Map<ModelKey, string | undefined>()
	const withCurrentModel = (node: CanvasNode): CanvasNode => {
		const { providerId, modelId } = nodeModelRef(node)
		if (!providerId || !modelId) return node
		const key = modelKey(providerId, modelId)
		if (!current.has(key)) {
			const provider = providers.find(({ id }) => id === providerId)
			current.set(key, provider ? currentModel(provider, modelId) : modelId)
		}
		const name = current.get(key)
		if (name === modelId) return node
		const { genModelKey: _key, providerId: _provider, model: _model, ...data } = node.data ?? {}
		return { ...node, data: name ? { ...data, genModelKey: modelKey(providerId, name) } : data }
	}
	return { ...board, nodes: board.nodes.map(withCurrentModel) }
}
