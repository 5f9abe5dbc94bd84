/*
 * Builds the body of an Agnes video order. `agnesMedia` adds what depends on the material and may
 * replace the prompt, so it has to be spread last. References win over frames, and frames over
 * text alone.
 */
import { Failure, reason } from '#shared'
import type { VideoRequest } from '../contract'
import { assertReferenceLimits } from '../references'
import { picturesOf, pictureUrl } from '../videoPictures'

const FLASH = 'agnes-video-2.5-flash'

export const buildAgnesVideoRequest = (model: string, request: VideoRequest): object => ({
	model,
	prompt: request.prompt,
	seconds: String(request.durationSec),
	size: request.resolution,
	aspect_ratio: request.ratio,
	...agnesMedia(model, request),
})

/** The `mode` follows from what the request contains: references, frames, or only a prompt. */
function agnesMedia(model: string, request: VideoRequest): object {
	const { prompt, mode, referenceVideoUrls: videos = [], referenceAudioUrls: audios = [] } = request
	const { first, last, references } = picturesOf(request)
	if (references.length + videos.length + audios.length > 0) {
		// The flash model takes reference pictures and audio but no videos, as its record says
		// too.
		if (model === FLASH && videos.length > 0) throw new Failure(reason('noReferenceVideos', { model }))
		assertReferenceLimits('Agnes-Video', 'agnes', model, request)
		return {
			mode: 'reference',
			images: references.map(pictureUrl),
			...(audios.length > 0 && { audios }),
			...(videos.length > 0 && { videos: videos.map((url) => ({ url })) }),
			prompt: withReferenceTags(prompt, { Picture: references.length, Audio: audios.length, Video: videos.length }),
		}
	}
	// `flf` needs both frames, and a last frame is refused without a first one. From here on,
	// `last` implies `first`.
	if ((mode === 'flf' || last) && !(first && last)) throw new Failure(reason('needsKeyframes', { api: 'Agnes-AI' }))
	if (first) return { mode: 'keyframe', first_frame: pictureUrl(first), last_frame: last && pictureUrl(last) }
	if (mode === 'i2v') throw new Failure(reason('needsFirstFrame', { api: 'Agnes-AI' }))
	return { mode: 'text' }
}

/** Adds tags for all references to a prompt without any, because the vendor ignores references without a tag. */
function withReferenceTags(prompt: string, counts: Record<'Picture' | 'Audio' | 'Video', number>): string {
	if (/<(picture|audio|video)\s+\d+\s*>/i.test(prompt)) return prompt
	// Numbers start at 1 for each kind: two pictures and one audio give Picture 1, Picture 2 and
	// Audio 1. A prompt with even one tag has been returned unchanged above.
	const tags = Object.entries(counts).flatMap(([kind, count]) =>
		Array.from({ length: count }, (_, index) => `<${kind} ${index + 1}>`),
	)
	return tags.length > 0 ? `${prompt}\n\nReferences: ${tags.join(', ')}` : prompt
}
