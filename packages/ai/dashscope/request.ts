import { Failure, reason } from '#shared'
import type { VideoRequest } from '../contract'
import { assertReferenceLimits } from '../references'
import { picturesOf, pictureUrl, type VideoPicture } from '../videoPictures'

/**
 * Reads from a model's name what it makes films from: text (`t2v`), a frame (`i2v`) or references (`r2v`). A model
 * without such a part counts as taking all of these.
 */
const formOf = (model: string): string | undefined => /-([tir]2v)(?![a-z])/i.exec(model)?.[1]?.toLowerCase()
const isHappyHorse = (model: string): boolean => /^happyhorse-/i.test(model)
/** Older Wan models have fields of their own for the first frame and for a sound. */
const isOldWan = (model: string): boolean => /^wan(x|2\.[0-6])/i.test(model)

export function buildDashscopeRequest(model: string, request: VideoRequest) {
	const { resolution, ratio, durationSec, audio } = request
	return {
		model,
		input: { prompt: request.prompt, ...mediaOf(model, request) },
		parameters: {
			resolution,
			// An `i2v` model takes no ratio, because the film has the ratio of its frame.
			ratio: formOf(model) === 'i2v' ? undefined : ratio,
			duration: durationSec,
			audio,
			watermark: false,
		},
	}
}

function mediaOf(model: string, request: VideoRequest): object {
	const { referenceVideoUrls: videos = [], referenceAudioUrls: audios = [] } = request
	const { first, last, references } = picturesOf(request)
	const form = formOf(model)
	const pictures = first ? [first] : references
	assertTaken(model, request, pictures)
	if (form === 'i2v' && isOldWan(model)) return { img_url: pictureUrl(pictures[0]!), audio_url: audios[0] }

	const isFramed = form === 'i2v' || (first !== undefined && form !== 'r2v')
	const media = [
		...pictures.map((picture) => ({ type: isFramed ? 'first_frame' : 'reference_image', url: pictureUrl(picture) })),
		...(last ? [{ type: 'last_frame', url: pictureUrl(last) }] : []),
		...videos.map((url) => ({ type: 'reference_video', url })),
		...audios.map((url) => ({ type: 'reference_audio', url })),
	]
	return media.length > 0 ? { media } : {}
}

/** Throws if the frames or references don't suit the model, because the vendor would refuse the order. */
function assertTaken(model: string, request: VideoRequest, { length: count }: VideoPicture[]): void {
	const { lastFrameImage, referenceVideoUrls: videos = [], referenceAudioUrls: audios = [] } = request
	const form = formOf(model)
	const isAfterFilms = videos.length > 0 || (audios.length > 0 && !(form === 'i2v' && isOldWan(model)))
	const endsOnPicture = form === undefined || (form === 'i2v' && !isHappyHorse(model) && !isOldWan(model))

	if (form === 't2v' && count > 0) throw new Failure(reason('onlyFromWords', { model }))
	if (lastFrameImage && !endsOnPicture) throw new Failure(reason('noLastFrame', { model }))
	if (isAfterFilms && (form === 't2v' || form === 'i2v' || isHappyHorse(model)))
		throw new Failure(reason('onlyPictures', { model }))
	if (form === 'i2v' && count > 1) throw new Failure(reason('otherModel', { model, limit: 1, count }))
	if (form === 'i2v' && count === 0) throw new Failure(reason('needsPicture', { api: 'DashScope', model }))
	if (form === 'r2v' && count + videos.length === 0) throw new Failure(reason('needsReference', { model }))
	if (form === 'r2v' || form === undefined) assertReferenceLimits('DashScope', 'dashscope', model, request)
}
