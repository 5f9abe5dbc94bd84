import { type CanvasNode, parseModelKey } from '#shared'

export { isSameModel, type ModelKey, type ModelRef, modelKey, nodeModelRef, parseModelKey } from '#shared'

/** The provider and model that were chosen for the node's texts, as requests name them. Empty if none was chosen. */
export function writerOf({ data }: Pick<CanvasNode, 'data'>): { providerId?: string; model?: string } {
	const { providerId, modelId: model } = parseModelKey(data?.genModelKey) ?? {}
	return providerId ? { providerId, model } : {}
}
