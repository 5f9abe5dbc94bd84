import { reason } from '#shared'
import type { VideoRequest } from '../contract'
import { picturesOf, pictureUrl } from '../videoPictures'
import { namedSize } from '../videoSize'

/** From a text, from one picture, from several: each of the vendor's models does one of these. */
const FORMS = ['t2v', 'r2v', 'i2v'] as const

function dashscopeFamily(model: string) {
	const id = model.toLowerCase()
	const isHappy = id.startsWith('happyhorse-')
	const isOf = (form: string) => (isHappy ? id.endsWith(`-${form}`) : id.includes(`-${form}`))
	return { isHappy, form: FORMS.find(isOf) ?? 't2v' }
}

const WAN_RATIOS = ['16:9', '9:16', '1:1', '4:3', '3:4']
const HAPPY_RATIOS = [...WAN_RATIOS, '4:5', '5:4', '9:21', '21:9']

export function buildDashscopeRequest(model: string, request: VideoRequest) {
	const { durationSec, size, ratio, audio } = request
	const { isHappy, form } = dashscopeFamily(model)
	return {
		model,
		input: dashscopeInput(model, request),
		parameters: {
			duration: durationSec,
			resolution: namedSize(size, ['480P', '720P', '1080P']),
			ratio: (isHappy ? HAPPY_RATIOS : WAN_RATIOS).find((known) => known === ratio),
			audio: isHappy || form === 'r2v' ? undefined : audio,
		},
	}
}

function dashscopeInput(model: string, request: VideoRequest): object {
	const { prompt, referenceAudioUrls } = request
	const { isHappy, form } = dashscopeFamily(model)
	const { first, last, references } = picturesOf(request)
	const pictures = references.length > 0 ? references : first ? [first] : []
	const count = pictures.length
	if (last) throw new Error(reason('noLastFrame', { model }))

	switch (form) {
		case 't2v':
			if (count > 0) throw new Error(reason('onlyFromWords', { model }))
			return { prompt }
		case 'i2v': {
			if (count > 1) throw new Error(reason('otherModel', { model, limit: 1, count }))
			const picture = first ?? references[0]
			if (!picture) throw new Error(reason('needsPicture', { api: 'DashScope', model }))
			const url = pictureUrl(picture)
			if (isHappy) return { media: [{ type: 'first_frame', url }], prompt }
			return { img_url: url, audio_url: referenceAudioUrls?.[0], prompt }
		}
		case 'r2v': {
			const limit = isHappy ? 9 : 8
			if (count > limit) throw new Error(reason('fewerReferences', { model, limit, count }))
			if (count === 0) throw new Error(reason('needsReference', { model }))
			return { media: pictures.map((picture) => ({ type: 'reference_image', url: pictureUrl(picture) })), prompt }
		}
	}
}
