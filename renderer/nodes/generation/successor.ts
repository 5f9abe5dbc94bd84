import { findReason } from '#shared'
import { nodeById } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { modelKey, nodeModelRef } from '../models'

/** The model that takes the place of one that its vendor has no more, where that is why something failed. */
export function successorIn(error: unknown): string | undefined {
	const found = typeof error === 'string' ? findReason(error) : undefined
	return found?.name === 'modelGone' ? found.gaps.successor : undefined
}

/** The node is made by that model from now on. */
export function putInSuccessor(nodeId: string, modelId: string): void {
	const { providerId } = nodeModelRef(nodeById(nodeId) ?? {})
	changeNodeData(nodeId, providerId ? { genModelKey: modelKey(providerId, modelId) } : { model: modelId })
}
