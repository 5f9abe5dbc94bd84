import { type AiTask, type CanvasNode, findReason, type ModelRef, type NodeData } from '#shared'
import type { Runner } from '#vendors'
import { useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import type { CostRequest } from '../kinds/nodeKind'
import { generationOf, kindOfNode, promptKindOf } from '../kinds/nodeKinds'
import { isKnownProvider, modelKey, nodeModelRef, useRunner } from '../models'
import { withData } from '../nodeFields'

/** A model that replaces another one. `providerId` is `undefined` for older nodes, which store only a model. */
export type Successor = Partial<ModelRef> & Pick<ModelRef, 'modelId'>

/** The task of the node's next prompt. The settings can name a model for each task. */
export const taskOf = (node: CanvasNode): AiTask =>
	generationOf(promptKindOf(node))?.order(node, useCanvas.getState()).task ?? 'text'

/**
 * The model that replaces the node's model, if `error` says that the vendor no longer has that one. If the user has
 * deleted the whole provider, it is the model that new nodes get.
 */
export function successorIn(error: unknown, node: CanvasNode, server: Runner): Successor | undefined {
	const found = typeof error === 'string' ? findReason(error) : undefined
	const { providerId } = nodeModelRef(node)
	if (found?.name === 'modelGone') return { providerId, modelId: found.gaps.successor! }
	if (found?.name !== 'providerGone' || found.gaps.provider !== providerId) return undefined
	// The provider was added again, so a retry can still fetch what was paid for there.
	if (isKnownProvider(providerId!)) return undefined
	// `type` is `undefined` if the provider that new nodes get was deleted too.
	return server.type && server.modelId ? { providerId: server.providerId, modelId: server.modelId } : undefined
}

/**
 * The replacement for the node's model. `undefined` unless the last generation has failed because the model or its
 * provider is gone.
 */
export function useSuccessor(node: CanvasNode): Successor | undefined {
	const server = useRunner(taskOf(node))
	return successorIn(node.data?.error, node, server)
}

const choiceOf = ({ providerId, modelId }: Successor): NodeData =>
	providerId ? { genModelKey: modelKey(providerId, modelId) } : { model: modelId }

/** Sets the model for the node's next generations. */
export const putInSuccessor = (nodeId: string, successor: Successor): void =>
	changeNodeData(nodeId, choiceOf(successor))

/** What the node would order with the successor, for its price. */
export const pricedWith = (node: CanvasNode, successor: Successor): CostRequest | undefined =>
	generationOf(kindOfNode(node))?.order({ ...node, ...withData(node, choiceOf(successor)) }, useCanvas.getState())
		.priced
