import { type AiTask, type CanvasNode, findReason, type ModelRef } from '#shared'
import type { Runner } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { generationOf, promptKindOf } from '../kinds/nodeKinds'
import { isKnownProvider, modelKey, nodeModelRef, useRunner } from '../models'

/** Older nodes name no provider. */
export type Successor = Partial<ModelRef> & Pick<ModelRef, 'modelId'>

/** Whose route serves the node's next prompt. */
export const taskOf = (node: CanvasNode): AiTask =>
	generationOf(promptKindOf(node))?.order(node, useCanvas.getState()).task ?? 'text'

/**
 * The model that takes the place of one that its vendor has no more, where that is why something failed. Where people have
 * deleted the whole provider, it is the one that new nodes get.
 */
export function successorIn(error: unknown, node: CanvasNode, server: Runner): Successor | undefined {
	const found = typeof error === 'string' ? findReason(error) : undefined
	const { providerId } = nodeModelRef(node)
	if (found?.name === 'modelGone') return { providerId, modelId: found.gaps.successor! }
	if (found?.name !== 'providerGone' || found.gaps.provider !== providerId) return undefined
	// A provider that was added again still has what was paid for, and another try fetches that.
	if (isKnownProvider(providerId!)) return undefined
	// New nodes may get one that is gone too: nobody knows its type.
	return server.type && server.modelId ? { providerId: server.providerId, modelId: server.modelId } : undefined
}

/** The same for a node whose last run has failed. */
export function useSuccessor(node: CanvasNode): Successor | undefined {
	const server = useRunner(taskOf(node))
	return successorIn(node.data?.error, node, server)
}

/** The node is made by that model from now on. */
export const putInSuccessor = (nodeId: string, { providerId, modelId }: Successor): void =>
	changeNodeData(nodeId, providerId ? { genModelKey: modelKey(providerId, modelId) } : { model: modelId })
