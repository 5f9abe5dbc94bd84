import { nearestShape, pixelSizeOf, reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, bearerKey, listOf, readJson, refusalIn, textOf, vendorHeaders } from '../http'
import { picturesOf, pictureUrl } from '../videoPictures'
import { postOrder, videoTaskAdapter } from '../videoTask'

const api = 'CogVideoX'

interface CogVideoTask {
	id: string
	task_status: string
	video_result: { url?: string }[]
	error: { code?: string; message?: string } | null
}

export const createZhipuVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = apiBase(context)
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	return videoTaskAdapter<CogVideoTask>({
		api,
		headers,
		submit: async (request) => {
			const url = `${base}/videos/generations`
			const body = JSON.stringify(buildCogVideoRequest(model, request))
			const response = await postOrder(url, headers, body, reason('submitUnanswered', { api, url }))
			const answer = await readJson<CogVideoTask>(response)
			if (response.ok && answer.id) return answer.id
			throw new Error(withDetail(reason('submitFailed', { api, status: response.status }), refusalIn(answer)))
		},
		statusUrl: (taskId) => `${base}/async-result/${encodeURIComponent(taskId)}`,
		readStatus: cogVideoTaskStatus,
		videoUrl: ({ video_result, task_status = 'unknown' }) => {
			const url = textOf(listOf(video_result)[0]?.url)
			if (url) return url
			const state = `task_status=${task_status}`
			throw new Error(reason('filmWithoutUrl', { api, member: 'video_result.url', state }))
		},
	})
}

const MAX_PROMPT_LENGTH = 512
const SIZES = ['720x480', '1024x1024', '1280x960', '960x1280', '1920x1080', '1080x1920', '2048x1080', '3840x2160']

export function buildCogVideoRequest(model: string, request: VideoRequest) {
	const { prompt, audio, durationSec = 0 } = request
	const image_url = cogVideoPictures(request)
	return {
		model,
		// Half a character at the end would be no text.
		prompt: prompt.slice(0, MAX_PROMPT_LENGTH).replace(/[\uD800-\uDBFF]$/, '') || undefined,
		image_url,
		with_audio: audio,
		size: cogVideoSize(request.size, image_url === undefined),
		duration: [5, 10].includes(durationSec) ? durationSec : undefined,
	}
}

/** Without a size a film has the shape of its picture; one from a text lies on its side. */
function cogVideoSize(size = '', isFromText: boolean): string | undefined {
	if (SIZES.includes(size)) return size
	const pixels = pixelSizeOf(size)
	return pixels?.lines && isFromText ? nearestShape(pixels, SIZES) : undefined
}

function cogVideoPictures(request: VideoRequest): string | string[] | undefined {
	const { first, last, references } = picturesOf(request)
	if (request.mode === 'flf' || last) {
		if (!first || !last) throw new Error(reason('needsBothFrames', { api }))
		return [pictureUrl(first), pictureUrl(last)]
	}
	const count = references.length
	if (!first && count > 1) throw new Error(reason('oneOrTwoPictures', { api, count }))
	const picture = first ?? references[0]
	return picture && pictureUrl(picture)
}

function cogVideoTaskStatus(answer: Partial<CogVideoTask>): PollResult {
	const { task_status: status = '<missing>', error } = answer
	const said = refusalIn(answer)
	switch (status) {
		case 'SUCCESS':
			return { status: 'succeeded' }
		case 'FAIL':
			return { status: 'failed', message: said || textOf(error?.code) || reason('reported', { api, state: status }) }
		case 'PROCESSING':
			return { status: 'running' }
		default:
			return { status: 'transient_error', message: said || reason('otherStatus', { api, state: status }) }
	}
}
