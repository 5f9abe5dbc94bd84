import { useState } from 'react'
import { useLocale } from '../../core/locale'
import { isSameModel, type ModelRef } from '../../nodes/models'
import { unique } from '../../nodes/nodeFields'
import { useModelOptions } from '../../nodes/prompt/useModelOptions'
import { byHand } from '../byHand'
import { styleOfPicture } from '../castReferences'
import { readStoredModel, storeModel } from '../generation/storedModel'
import { orderPictures, type PlacedPicture } from '../placedPictures'
import { materialNow } from '../storyMaterial'
import { buildAssetGenRequest, type EntitySlot } from './entitySlots'
import type { ProjectEntity } from './projectEntities'
import { editEntity, patchEntity } from './storedEntities'

export function useSlotLabel(): (slot: EntitySlot) => string {
	const { t } = useLocale()
	return ({ textKey, label }) => (textKey ? t(textKey) : label)
}

interface SlotOrder {
	entity: ProjectEntity
	slot: EntitySlot
	prompt: string
	count: number
	model: ModelRef | undefined
}

/** Orders pictures for a slot. Once they are made, the slot shows the first of them. */
export function orderSlotPictures({ entity, slot, prompt: written, count, model }: SlotOrder): void {
	const { prompt, size } = buildAssetGenRequest(slot, entity, written)
	const request = { prompt, ...styleOfPicture(materialNow(), model), ratio: size, model }
	void orderPictures({ entityId: entity.id, slot: slot.key }, request, count)
}

/**
 * Adds finished pictures to an entity's slot, or sets its cover if no slot is named. Answers `false` if that can't be
 * stored.
 */
export function landInEntity(picture: PlacedPicture, isShown: boolean, projectId: string): Promise<boolean> {
	const { entityId = '', slot, assetUrls, prompt = null } = picture
	if (slot) return patchEntity(entityId, withPictures(slot, assetUrls, isShown), projectId)
	const add = ({ cover, description }: ProjectEntity) => ({
		// A cover that the user has chosen meanwhile stays.
		cover: cover ?? assetUrls[0],
		status: 'generated' as const,
		description: description ?? prompt,
	})
	return patchEntity(entityId, add, projectId)
}

const withPictures =
	(slotKey: string, urls: readonly string[], isShown: boolean) =>
	({ slots, slotCovers }: ProjectEntity): Partial<ProjectEntity> => ({
		slots: { ...slots, [slotKey]: unique([...(slots[slotKey] ?? []), ...urls]) },
		slotCovers: isShown ? { ...slotCovers, [slotKey]: urls[0]! } : slotCovers,
	})

/**
 * Adds an uploaded picture to a slot. It also becomes the cover if the entity has none. The caller names the project,
 * because the user may have opened another one during the upload.
 */
export function addSlotPicture(entityId: string, slotKey: string, url: string, projectId: string): void {
	const add = (entity: ProjectEntity) => ({ ...withPictures(slotKey, [url], true)(entity), cover: entity.cover ?? url })
	byHand(() => void patchEntity(entityId, add, projectId))
}

export function removeSlotPicture(entityId: string, slotKey: string, url: string): void {
	const remove = ({ slots, slotCovers: { [slotKey]: shown, ...otherCovers } }: ProjectEntity) => ({
		slots: { ...slots, [slotKey]: (slots[slotKey] ?? []).filter((other) => other !== url) },
		slotCovers: shown && shown !== url ? { ...otherCovers, [slotKey]: shown } : otherCovers,
	})
	editEntity(entityId, remove, 'assets.pictureRemoved')
}

const MODEL_STORAGE_KEY = 'vellora__slot_gen_model_v1'

/**
 * The model that the user chose last. `undefined` for the default model, also if the chosen one is no longer offered.
 */
export function useSlotModel() {
	const [chosen, setChosen] = useState(() => readStoredModel(MODEL_STORAGE_KEY))
	const { options } = useModelOptions('Image', 'text-to-image')
	const isOffered = options?.some((option) => isSameModel(option, chosen))
	return {
		model: isOffered === false ? undefined : chosen,
		choose: (model: ModelRef | undefined) => {
			setChosen(model)
			storeModel(MODEL_STORAGE_KEY, model)
		},
	}
}
