import type { ShotRecord } from '#shared'
import { type ModelRef, runnerOf } from '../nodes/models'
import { lendersOf, referencesNow } from './castReferences'
import type { Frames } from './frameSlots'
import type { PictureRequest } from './pictureJob'
import { briefOf } from './production/briefs'
import { materialNow, type StoryMaterial } from './storyMaterial'
import { wordsOfShot } from './wordsOfShot'

interface Wanted {
	slot: number
	frames: Frames
	ratio: string
	/** The aspect ratio that the user chose for the film. `ratio` may only be the nearest one that the models offer. */
	filmRatio?: string
	projectId?: string
	/** `undefined` for the default model. */
	model?: ModelRef
	material?: StoryMaterial
}

/** The order for a shot's picture when the user can't check its prompt and its references, as in a batch. */
export function pictureOfShot(shot: ShotRecord, wanted: Wanted): PictureRequest {
	const { slot, frames, ratio, filmRatio = ratio, projectId, model, material = materialNow() } = wanted
	const references = referencesNow(shot, frames, { projectId, model, material })
	const task = references.length > 0 ? 'image-to-image' : 'text-to-image'
	const { type } = runnerOf({ data: { providerId: model?.providerId, model: model?.modelId } }, task)
	return {
		prompt: wordsOfShot(shot, 'image', { slot, vendorType: type }),
		styleLine: material.styleLine,
		ratio,
		...(references.length > 0 && { refAssetUrls: references, lenders: lendersOf(shot, references, projectId) }),
		briefs: [briefOf(shot, { filmRatio, material })],
		...(model && { model }),
	}
}
