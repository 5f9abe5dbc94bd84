import { type ApiName, Failure, reason } from '#shared'
import { assertReferences } from './assertReferences'
import type { ImageRequest, VideoRequest } from './contract'
import { imageDataUrl, sniffImageMime } from './http'
import { modelRecordOf } from './vendors'

/** The public address of each reference, or a data URL if it has none. Throws if the model doesn't take that many. */
export function referenceUrls(type: string, model: string, { refImages = [], refImageUrls }: ImageRequest): string[] {
	assertReferences(type, model, refImages.length)
	return refImages.map(
		(bytes, index) =>
			refImageUrls?.[index] || imageDataUrl(bytes, sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png')),
	)
}

/** Throws if the request has more references of one kind than the model takes. */
export function assertReferenceLimits(api: ApiName, type: string, model: string, request: VideoRequest): void {
	const { referenceImages = [], referenceVideoUrls = [], referenceAudioUrls = [] } = request
	assertReferences(type, model, referenceImages.length)
	const limits = modelRecordOf(type, model)?.offer?.references
	if (!limits) return
	const [videos, audios] = [referenceVideoUrls.length, referenceAudioUrls.length]
	if (videos > limits.videos) throw new Failure(reason('tooManyVideos', { api, limit: limits.videos, count: videos }))
	if (audios > limits.audios) throw new Failure(reason('tooManyAudios', { api, limit: limits.audios, count: audios }))
}
