/*
 * Lists a film's ingredients in a fixed order: prompt, first and last frame, then reference
 * pictures, films and sounds. `neededPictures` sorts the pictures into these roles, and whatever
 * is absent adds no part.
 */
import type { ApiName } from '#shared'
import type { VideoRequest } from './contract'
import { neededPictures, pictureUrl } from './videoPictures'

type Medium = 'image' | 'video' | 'audio'

/**
 * The medium names both the type and the field, so `image` gives `image_url` twice. The role
 * stands beside the address, not inside it.
 */
const mediaPart = (medium: Medium, url: string, role: string) => ({
	type: `${medium}_url`,
	[`${medium}_url`]: { url },
	role,
})

/** What a film is made from, as the list of parts that Seedance and MiniMax H3 take. */
export function filmContent(api: ApiName, request: VideoRequest): object[] {
	const { first, last, references } = neededPictures(api, request)
	const { prompt, referenceVideoUrls = [], referenceAudioUrls = [] } = request
	return [
		...(prompt.trim() ? [{ type: 'text', text: prompt }] : []),
		...(first ? [mediaPart('image', pictureUrl(first), 'first_frame')] : []),
		...(last ? [mediaPart('image', pictureUrl(last), 'last_frame')] : []),
		...references.map((picture) => mediaPart('image', pictureUrl(picture), 'reference_image')),
		...referenceVideoUrls.map((url) => mediaPart('video', url, 'reference_video')),
		...referenceAudioUrls.map((url) => mediaPart('audio', url, 'reference_audio')),
	]
}
