import type { ModelRef } from '../../nodes/models'
import { readStoredModel, storeModel } from './storedModel'

/** What is made for a shot. */
export type RailKind = 'image' | 'video'

export const railModelKey = (kind: RailKind): string => `vellora__storyboard_rail_model_${kind}_v1`

/** The model that the user has chosen for the pictures or films of shots. `null` stands for the default one. */
export const readRailModel = (kind: RailKind): ModelRef | null => readStoredModel(railModelKey(kind)) ?? null

/** Stores the user's choice. `null` goes back to the default model. */
export const writeRailModel = (kind: RailKind, choice: ModelRef | null): void =>
	storeModel(railModelKey(kind), choice ?? undefined)
