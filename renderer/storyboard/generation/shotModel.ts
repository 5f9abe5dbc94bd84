import type { ModelRef } from '../../nodes/models'
import { readStoredModel, storeModel } from './storedModel'

/** What is made for a shot. */
export type ShotMediaKind = 'image' | 'video'

export const shotModelKey = (kind: ShotMediaKind): string => `vellora__storyboard_rail_model_${kind}_v1`

/** The model that the user has chosen for the pictures or films of shots. `null` stands for the default one. */
export const readShotModel = (kind: ShotMediaKind): ModelRef | null => readStoredModel(shotModelKey(kind)) ?? null

/** Stores the user's choice. `null` goes back to the default model. */
export const writeShotModel = (kind: ShotMediaKind, choice: ModelRef | null): void =>
	storeModel(shotModelKey(kind), choice ?? undefined)
