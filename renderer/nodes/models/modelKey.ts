import { type CanvasNode, parseModelKey } from '#shared'

export { isSameModel, type ModelKey, type ModelRef, modelKey, nodeModelRef, parseModelKey } from '#shared'

/** Who writes the node's texts, as it is asked; nothing where that is left to the route. */
export function writerOf({ data }: Pick<CanvasNode, 'data'>): { providerId?: string; model?: string } {
	const { providerId, modelId: model } = parseModelKey(data?.genModelKey) ?? {}
	return providerId ? { providerId, model } : {}
}
