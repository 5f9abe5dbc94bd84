import { reason } from '#shared'
import type { VideoRequest } from '../contract'
import { toBase64 } from '../http'
import { picturesOf, type VideoPicture } from '../videoPictures'
import { namedSize } from '../videoSize'

const FLASH = 'agnes-video-2.5-flash'
const SIZES = ['720P', '1080P', '1K', '2K']
const RATIOS = ['21:9', '16:9', '4:3', '1:1', '3:4', '9:16']

export function buildAgnesVideoRequest(model: string, request: VideoRequest): object {
	const { prompt, durationSec = 5, size = '', ratio } = request
	const wantedSize = SIZES.includes(size) ? size : namedSize(size, ['720P', '1080P'])
	return {
		model,
		prompt,
		seconds: String(Math.min(12, Math.max(4, Math.round(durationSec)))),
		size: (model !== FLASH && wantedSize) || '720P',
		aspect_ratio: RATIOS.find((known) => known === ratio),
		...agnesMedia(model, request),
	}
}

const pictureText = ({ bytes, publicUrl }: VideoPicture) => publicUrl || toBase64(bytes)

/** What is given decides how the film is made: after references, from one picture to another, or from the text. */
function agnesMedia(model: string, request: VideoRequest): object {
	const { prompt, mode, referenceVideoUrls: videos = [], referenceAudioUrls: audios = [] } = request
	const { first, last, references } = picturesOf(request)
	if (references.length > 1 || videos.length > 0 || audios.length > 0) {
		assertAgnesLimits(model, { images: references.length, videos: videos.length, audios: audios.length })
		return {
			mode: 'reference',
			images: references.map(pictureText),
			...(audios.length > 0 && { audios }),
			...(videos.length > 0 && { videos: videos.map((url) => ({ url })) }),
			prompt: withReferenceTags(prompt, { Picture: references.length, Audio: audios.length, Video: videos.length }),
		}
	}
	const start = references[0] ?? first
	if (mode === 'flf' || last) {
		if (!start || !last) throw new Error(reason('needsKeyframes', { api: 'Agnes-AI' }))
		return { mode: 'keyframe', first_frame: pictureText(start), last_frame: pictureText(last) }
	}
	if (start) return { mode: 'keyframe', first_frame: pictureText(start) }
	if (mode === 'i2v') throw new Error(reason('needsFirstFrame', { api: 'Agnes-AI' }))
	return { mode: 'text' }
}

const MAX_AUDIOS = 3
const MAX_VIDEOS = 1
const MAX_MEDIA = 12

function assertAgnesLimits(model: string, { images, videos, audios }: Record<'images' | 'videos' | 'audios', number>) {
	const maxImages = model === FLASH ? 5 : 8
	const api = 'Agnes-Video'
	const total = images + videos + audios
	const refusals: [boolean, () => string][] = [
		[images > maxImages, () => reason('tooManyImages', { model, limit: maxImages, count: images })],
		[model === FLASH && videos > 0, () => reason('noReferenceVideos', { model })],
		[audios > MAX_AUDIOS, () => reason('tooManyAudios', { api, limit: MAX_AUDIOS, count: audios })],
		[videos > MAX_VIDEOS, () => reason('tooManyVideos', { api, limit: MAX_VIDEOS, count: videos })],
		[total > MAX_MEDIA, () => reason('tooManyMedia', { api, limit: MAX_MEDIA, count: total })],
	]
	const refusal = refusals.find(([isBroken]) => isBroken)
	if (refusal) throw new Error(refusal[1]())
}

/** The vendor looks only at the references that the prompt names. */
export function withReferenceTags(prompt: string, counts: Record<'Picture' | 'Audio' | 'Video', number>): string {
	if (/<(picture|audio|video)\s+\d+\s*>/i.test(prompt)) return prompt
	const tags = Object.entries(counts).flatMap(([kind, count]) =>
		Array.from({ length: count }, (_, index) => `<${kind} ${index + 1}>`),
	)
	return tags.length > 0 ? `${prompt}\n\nReferences: ${tags.join(', ')}` : prompt
}
