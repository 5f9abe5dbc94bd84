import type { ModelRef } from '../../nodes/models'
import { readStoredModel, storeModel } from './storedModel'

/** What is made for a shot. */
export type RailKind = 'image' | 'video'

export const railModelKey = (kind: RailKind): string => `vellora__storyboard_rail_model_${kind}_v1`

/** The model that somebody has chosen for the shots. */
export const readRailModel = (kind: RailKind): ModelRef | null => readStoredModel(railModelKey(kind)) ?? null

/** Nothing goes back to the route's model. */
export const writeRailModel = (kind: RailKind, choice: ModelRef | null): void =>
	storeModel(railModelKey(kind), choice ?? undefined)
