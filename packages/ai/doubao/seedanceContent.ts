/*
 * Builds the content list of a Seedance order: one text item first, then the media that the
 * request's mode calls for. The mode picks a builder from a table, and the builders throw when the
 * material they need is missing. The settings have no fields of their own here, because they are
 * appended to the prompt as flags.
 */
import { pixelSizeOf, reason } from '#shared'
import type { VideoRequest } from '../contract'
import { picturesOf, pictureUrl } from '../videoPictures'

type MediaKind = 'image_url' | 'video_url' | 'audio_url'

/** The role stands in both places: services that speak this API differ on where they look for it. */
const mediaItem = (type: MediaKind, url: string, role: string) => ({ type, [type]: { url, role }, role })

/** What a request shows the vendor: the prompt with its settings, then pictures, films and sounds. */
export function seedanceContent(request: VideoRequest) {
	const text = { type: 'text', text: `${request.prompt} ${seedancePromptFlags(request)}` }
	// Without a mode, or with one that the table lacks, the list holds the text item alone.
	const addMedia = request.mode && MEDIA_OF_MODE[request.mode]
	return [text, ...(addMedia?.(request) ?? [])]
}

const MEDIA_OF_MODE: Partial<Record<NonNullable<VideoRequest['mode']>, (request: VideoRequest) => object[]>> = {
	i2v: (request) => {
		const { first, references } = picturesOf(request)
		// Several references can't all be the opening picture, so they are sent as references. A
		// single one stands in for a missing first frame.
		if (references.length > 1) return referenceImageItems(request)
		const picture = first ?? references[0]
		if (!picture) throw new Error(reason('needsFirstFrame', { api: 'Seedance' }))
		return [{ type: 'image_url', image_url: { url: pictureUrl(picture) } }]
	},
	flf: (request) => {
		const { first, last } = picturesOf(request)
		if (!first || !last) throw new Error(reason('needsFrames', { api: 'Seedance' }))
		return [
			mediaItem('image_url', pictureUrl(first), 'first_frame'),
			mediaItem('image_url', pictureUrl(last), 'last_frame'),
		]
	},
	mref: seedanceReferenceContent,
}

/**
 * This must stay a hoisted function declaration, because the table above reads it while the module
 * loads. A `const` down here would throw then.
 */
function seedanceReferenceContent(request: VideoRequest) {
	const { referenceImages = [], referenceVideoUrls = [], referenceAudioUrls = [] } = request
	// Sounds don't count: a request with two sounds but no picture or film throws.
	if (referenceImages.length + referenceVideoUrls.length === 0) {
		throw new Error(reason('needsReferences', { api: 'Seedance' }))
	}
	return [
		...referenceImageItems(request),
		...referenceVideoUrls.map((url) => mediaItem('video_url', url, 'reference_video')),
		...referenceAudioUrls.map((url) => mediaItem('audio_url', url, 'reference_audio')),
	]
}

const referenceImageItems = (request: VideoRequest) =>
	picturesOf(request).references.map((picture) => mediaItem('image_url', pictureUrl(picture), 'reference_image'))

const RATIOS = ['16:9', '9:16', '4:3', '3:4', '1:1', '21:9', '9:21', 'keep_ratio', 'adaptive']

/** The settings travel inside the prompt. */
export function seedancePromptFlags({ durationSec = 5, size, ratio }: VideoRequest): string {
	const resolution = resolutionOf(size)
	// Eight seconds, 720 lines and 16:9 give `--dur 8 --resolution 720p --ratio 16:9`. A ratio
	// outside `RATIOS` is dropped without an error.
	return [
		`--dur ${durationSec}`,
		resolution && `--resolution ${resolution}`,
		ratio && RATIOS.includes(ratio) && `--ratio ${ratio}`,
	]
		.filter(Boolean)
		.join(' ')
}

function resolutionOf(size?: string): string | undefined {
	const lines = pixelSizeOf(size)?.lines
	if (!lines) return undefined
	// Rounds up to the next step, with 1080p as the ceiling: 480 lines give 480p, 481 give 720p,
	// and 2160 give 1080p.
	return lines <= 480 ? '480p' : lines <= 720 ? '720p' : '1080p'
}
