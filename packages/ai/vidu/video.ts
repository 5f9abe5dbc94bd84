import { reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, listOf, readJson, textOf, vendorHeaders } from '../http'
import { picturesOf, pictureUrl } from '../videoPictures'
import { namedSize } from '../videoSize'
import { postOrder, videoTaskAdapter } from '../videoTask'

const api = 'Vidu'

interface ViduTask {
	task_id: string
	state: string
	err_code: string
	/** Why a request was refused. */
	message: string
	creations: { url?: string }[]
}

export const createViduVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = `${apiBase(context)}/ent/v2`
	const headers = vendorHeaders(context, {
		authorization: `Token ${context.apiKey}`,
		'content-type': 'application/json',
	})
	return videoTaskAdapter<ViduTask>({
		api,
		headers,
		submit: async (request) => {
			const { endpoint, body } = buildViduRequest(model, request)
			const url = `${base}/${endpoint}`
			const response = await postOrder(url, headers, JSON.stringify(body), reason('submitUnanswered', { api, url }))
			const answer = await readJson<ViduTask>(response)
			if (response.ok && answer.task_id) return answer.task_id
			const said = textOf(answer.err_code) || textOf(answer.message)
			throw new Error(withDetail(reason('submitFailed', { api, status: response.status }), said))
		},
		statusUrl: (taskId) => `${base}/tasks/${encodeURIComponent(taskId)}/creations`,
		readStatus: viduTaskState,
		videoUrl: ({ creations, state = 'unknown' }) => {
			const url = textOf(listOf(creations)[0]?.url)
			if (url) return url
			throw new Error(reason('filmWithoutUrl', { api, member: 'creation URL', state: `state=${state}` }))
		},
	})
}

const MAX_SUBJECT_IMAGES = 7

/** How many pictures there are decides whom to ask, whatever the mode. */
export function buildViduRequest(model: string, request: VideoRequest): { endpoint: string; body: object } {
	const { prompt, durationSec, ratio, size, audio } = request
	const { first, last, references } = picturesOf(request)
	if (last) throw new Error(reason('noLastFrame', { model }))
	const common = {
		model,
		prompt,
		duration: durationSec,
		aspect_ratio: ratio,
		resolution: namedSize(size?.toLowerCase(), ['540p', '720p', '1080p']),
		audio: /^viduq3/i.test(model) ? audio : undefined,
	}
	const [picture, ...others] = [first, ...references].filter((picture) => picture !== undefined)
	if (!picture) return { endpoint: 'text2video', body: common }
	if (others.length === 0) return { endpoint: 'img2video', body: { ...common, images: [pictureUrl(picture)] } }
	const count = references.length
	if (count > MAX_SUBJECT_IMAGES) {
		throw new Error(reason('fewerSubjects', { api, limit: MAX_SUBJECT_IMAGES, count }))
	}
	const subjects = [{ name: 'subject', images: references.map(pictureUrl) }]
	return { endpoint: 'reference2video', body: { ...common, subjects } }
}

function viduTaskState({ state = 'unknown', err_code }: Partial<ViduTask>): PollResult {
	const said = textOf(err_code)
	switch (state) {
		case 'success':
			return { status: 'succeeded' }
		case 'failed':
			return { status: 'failed', message: said || reason('reported', { api, state }) }
		case 'created':
		case 'queueing':
		case 'processing':
			return { status: 'running' }
		default:
			return { status: 'transient_error', message: said || reason('unknownState', { api, state }) }
	}
}
