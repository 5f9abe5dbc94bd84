import { parseJson, readStored, writeStored } from '../../app/pageStorage'
import type { ModelRef } from '../../nodes/models'

/** What is made for a shot. */
export type RailKind = 'image' | 'video'

export const railModelKey = (kind: RailKind): string => `vellora__storyboard_rail_model_${kind}_v1`

/** The model that somebody has chosen for the shots. */
export function readRailModel(kind: RailKind): ModelRef | null {
	const { providerId, modelId } = (parseJson(readStored(railModelKey(kind))) ?? {}) as Partial<ModelRef>
	return providerId && modelId ? { providerId, modelId } : null
}

/** Nothing goes back to the route's model. */
export const writeRailModel = (kind: RailKind, choice: ModelRef | null): void =>
	writeStored(
		railModelKey(kind),
		choice ? JSON.stringify({ providerId: choice.providerId, modelId: choice.modelId }) : undefined,
	)
