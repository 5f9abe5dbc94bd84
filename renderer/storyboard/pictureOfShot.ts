import type { ShotRecord } from '#shared'
import { type ModelRef, runnerOf } from '../nodes/models'
import { referencesNow } from './castReferences'
import type { Frames } from './frameSlots'
import type { PictureRequest } from './makePicture'
import { wordsOfShot } from './wordsOfShot'

interface Wanted {
	slot: number
	frames: Frames
	ratio: string
	projectId?: string
	/** Nothing: whoever serves pictures. */
	model?: ModelRef
}

/** What a shot's picture is made of where nobody sees its words and its references one by one. */
export function pictureOfShot(shot: ShotRecord, { slot, frames, ratio, projectId, model }: Wanted): PictureRequest {
	const references = referencesNow(shot, frames, { projectId, model })
	const task = references.length > 0 ? 'image-to-image' : 'text-to-image'
	const { type } = runnerOf({ data: { providerId: model?.providerId, model: model?.modelId } }, task)
	return {
		prompt: wordsOfShot(shot, 'image', { slot, vendorType: type }),
		ratio,
		...(references.length > 0 && { refAssetUrls: references }),
		shotId: shot.id,
		imgIdx: slot,
		...(model && { model }),
	}
}
