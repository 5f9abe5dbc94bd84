import { parseJson, readStored, writeStored } from '../../core/pageStorage'
import type { ModelRef } from '../../nodes/models'

/** The model that the user has chosen, as `storeModel` has stored it under this key. */
export function readStoredModel(key: string): ModelRef | undefined {
	const { providerId, modelId } = Object(parseJson(readStored(key))) as Partial<ModelRef>
	return providerId && modelId ? { providerId, modelId } : undefined
}

export const storeModel = (key: string, choice: ModelRef | undefined): void =>
	writeStored(key, choice && JSON.stringify({ providerId: choice.providerId, modelId: choice.modelId }))
