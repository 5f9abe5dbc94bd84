import type { VideoRequest } from './contract'
import { imageDataUrl, referenceMime } from './http'

/** What a film is made from. */
export interface VideoPicture {
	bytes: Uint8Array
	publicUrl?: string
}

interface VideoPictures {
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

/** The picture's public address, else the picture itself. */
export const pictureUrl = ({ bytes, publicUrl }: VideoPicture): string =>
	publicUrl || imageDataUrl(bytes, referenceMime(bytes))
