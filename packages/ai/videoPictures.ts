import { type ApiName, Failure, reason } from '#shared'
import type { VideoRequest } from './contract'
import { imageDataUrl, referenceMime } from './http'

/** A picture that a film is made from. */
export interface VideoPicture {
	bytes: Uint8Array
	publicUrl?: string
}

export interface VideoPictures {
	first?: VideoPicture
	last?: VideoPicture
	references: VideoPicture[]
}

export function picturesOf(request: VideoRequest): VideoPictures {
	const { firstFrameImage, firstFrameImageUrl, lastFrameImage, lastFrameImageUrl } = request
	const { referenceImages = [], referenceImageUrls } = request
	return {
		first: firstFrameImage && { bytes: firstFrameImage, publicUrl: firstFrameImageUrl },
		last: lastFrameImage && { bytes: lastFrameImage, publicUrl: lastFrameImageUrl },
		references: referenceImages.map((bytes, index) => ({ bytes, publicUrl: referenceImageUrls?.[index] })),
	}
}

/**
 * Like `picturesOf`, but throws if pictures that the mode needs are missing, because the vendor might make and bill a
 * film without them.
 */
export function neededPictures(api: ApiName, request: VideoRequest): VideoPictures {
	const { mode, referenceVideoUrls = [], referenceAudioUrls = [] } = request
	const pictures = picturesOf(request)
	const { first, last, references } = pictures
	const count = references.length + referenceVideoUrls.length
	if ((mode === 'flf' || last) && !(first && last)) throw new Failure(reason('needsFrames', { api }))
	if (mode === 'i2v' && !first && count === 0) throw new Failure(reason('needsFirstFrame', { api }))
	if ((mode === 'mref' || referenceAudioUrls.length > 0) && count === 0)
		throw new Failure(reason('needsReferences', { api }))
	return pictures
}

/** The picture's public address, else the picture itself. */
export const pictureUrl = ({ bytes, publicUrl }: VideoPicture): string =>
	publicUrl || imageDataUrl(bytes, referenceMime(bytes))
