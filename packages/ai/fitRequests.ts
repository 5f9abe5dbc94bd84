import { pixelSizeOf } from '#shared'
import type { ImageRequest, VideoRequest } from './contract'
import { type Choices, choicesOf, type FilmOutput, fitToChoices, type OutputPresets, offerOf } from './offers'
import type { Given } from './vendorRecord'

/**
 * Replaces a ratio and a resolution that the model doesn't offer. Users can't choose such values, but orders also come
 * from agents, plugins and earlier releases.
 */
export function fitImageRequest(type: string, modelId: string, request: ImageRequest): ImageRequest {
	const isAfterPictures = (request.refImages?.length ?? 0) > 0
	const offer = offerOf(type, modelId, 'Image')
	// If the model needs no ratio, only a chosen one is sent, because a default would crop the references.
	const isFree = isAfterPictures && offer.framedRatios.length === 0
	const wanted = {
		aspectRatio: isFree ? request.chosenRatio : (request.ratio ?? request.chosenRatio),
		resolution: request.resolution ?? '1K',
	}
	const { aspectRatio, resolution } = fitTo(wanted, choicesOf(offer, isAfterPictures ? 'references' : 'words'))
	return { ...request, ratio: aspectRatio, resolution }
}

/** The resolution and the length of a film, with defaults for what the request leaves out. */
export function wantedOfFilm({ resolution, size, durationSec = 5 }: Partial<VideoRequest>) {
	const lines = pixelSizeOf(size)?.lines
	return { resolution: resolution ?? (lines ? `${lines}P` : (size ?? '720P')), durationSec }
}

export function fitVideoRequest(type: string, modelId: string, request: VideoRequest): VideoRequest {
	const arranged = arrangePictures(request)
	const { ratio: aspectRatio, ...others }: FilmOutput = {
		...wantedOfFilm(request),
		ratio: request.ratio ?? request.size ?? '16:9',
		audio: request.audio,
	}
	const choices = choicesOf(offerOf(type, modelId, 'Video'), givenIn(arranged))
	const { aspectRatio: ratio, ...fitted } = fitTo({ aspectRatio, ...others }, choices)
	return { ...arranged, ratio, ...fitted }
}

const fitTo = (wanted: Partial<OutputPresets>, choices: Choices): Partial<OutputPresets> =>
	fitToChoices(wanted, choices)

/** Turns the pictures of a request into frames or into references, because no order can have both. */
function arrangePictures(request: VideoRequest): VideoRequest {
	const { mode, firstFrameImage, firstFrameImageUrl, lastFrameImage } = request
	const { referenceImages = [], referenceImageUrls = [], referenceVideoUrls = [], referenceAudioUrls = [] } = request
	const images = firstFrameImage ? [firstFrameImage, ...referenceImages] : referenceImages
	const urls = firstFrameImage ? [firstFrameImageUrl, ...referenceImageUrls] : referenceImageUrls
	const [first] = images
	const without = { firstFrameImage: undefined, firstFrameImageUrl: undefined, referenceImages: undefined }
	const plain = { ...request, ...without, referenceImageUrls: undefined }
	const isFramed = lastFrameImage !== undefined || (images.length === 1 && mode !== 'mref')
	if (first && isFramed && referenceVideoUrls.length + referenceAudioUrls.length === 0)
		return { ...plain, firstFrameImage: first, firstFrameImageUrl: urls[0] }
	if (images.length === 0) return plain
	return {
		...plain,
		lastFrameImage: undefined,
		lastFrameImageUrl: undefined,
		referenceImages: images,
		referenceImageUrls: urls,
	}
}

function givenIn({ firstFrameImage, lastFrameImage, ...others }: VideoRequest): Given {
	const { referenceImages = [], referenceVideoUrls = [], referenceAudioUrls = [] } = others
	if (referenceImages.length + referenceVideoUrls.length + referenceAudioUrls.length > 0) return 'references'
	return lastFrameImage ? 'frames' : firstFrameImage ? 'frame' : 'words'
}
