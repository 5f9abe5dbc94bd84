/*
 * Orders films from Vidu and follows each task until its film can be fetched. An order is checked,
 * turned into an endpoint and a body, and posted; the task id from the answer is all that later
 * steps need. `videoTaskAdapter` asks the same status address for polls and for the result:
 * `viduTaskState` judges the polls, and `videoUrl` finds the film in the final answer.
 */
import { Failure, reason, reasonText } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, beginningOf, listOf, parsedIfJson, refused, stringOf, vendorHeaders } from '../http'
import { assertReferenceLimits } from '../references'
import { neededPictures, pictureUrl } from '../videoPictures'
import { postOrder, videoTaskAdapter } from '../videoTask'

const api = 'Vidu'

interface ViduTask {
	task_id: string
	state: string
	err_code: string
	creations: { url?: string }[]
	/** `code`, `reason` and `message` tell why a request was refused. */
	code: number | string
	reason: string
	message: string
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
			assertReferenceLimits(api, context.type, model, request)
			const { endpoint, body } = buildViduOrder(model, request)
			const url = `${base}/${endpoint}`
			const response = await postOrder(url, headers, JSON.stringify(body), reason('submitUnanswered', { api, url }))
			// Read as text because the task id has to be put in quotes before parsing, and because
			// a refusal quotes the beginning of the raw answer. If reading fails, the empty text
			// leads to an answer without a task id and so to the refusal below.
			const text = await response.text().catch(() => '')
			const answer = readOrderAnswer(text)
			// An OK status isn't enough, since without an id there would be nothing to poll.
			if (response.ok && answer.task_id) return answer.task_id
			// Joins whichever codes are present: the reason "Forbidden" and the code 403 give
			// "Forbidden 403". The result also serves as the message if the answer has none.
			const code = [answer.reason, answer.err_code, answer.code].filter(Boolean).join(' ')
			const said = { code, message: stringOf(answer.message) || code, beginning: beginningOf(text) }
			throw refused(context, response, said, reason('submitFailed', { api, status: response.status }))
		},
		statusUrl: (taskId) => `${base}/tasks/${encodeURIComponent(taskId)}/creations`,
		readStatus: viduTaskState,
		videoUrl: ({ creations, state = 'unknown' }) => {
			const url = stringOf(listOf(creations)[0]?.url)
			if (url) return url
			throw new Failure(reason('filmWithoutUrl', { api, member: 'creation URL', state: `state=${state}` }))
		},
	})
}

/** Reads a numeric task id as text, because it may have more digits than a JavaScript number can hold. */
function readOrderAnswer(text: string): Partial<ViduTask> {
	// Turns `"task_id": 9007199254740993` into `"task_id": "9007199254740993"`; parsed as a
	// number, it would end in 992. An id that is already in quotes doesn't match and stays as it
	// is.
	const answer = parsedIfJson(text.replace(/("task_id"\s*:\s*)(\d+)/, '$1"$2"'))
	return typeof answer === 'object' && answer !== null ? answer : {}
}

/** Each kind of order has its own endpoint. A film with a first frame has that frame's ratio, so none is sent. */
function buildViduOrder(model: string, request: VideoRequest): { endpoint: string; body: object } {
	const { prompt, durationSec: duration, ratio: aspect_ratio, resolution, audio } = request
	const { first, last, references } = neededPictures(api, request)
	// Vidu writes "720p" with a small letter, but "2K" and "4K" with a capital one.
	const named = resolution?.endsWith('P') ? resolution.toLowerCase() : resolution
	const common = { model, prompt, duration, resolution: named, audio }
	// This must be tested before `first` alone, or an order with both frames would go to
	// `img2video` and lose its last frame.
	if (first && last) {
		return { endpoint: 'start-end2video', body: { ...common, images: [first, last].map(pictureUrl) } }
	}
	if (first) return { endpoint: 'img2video', body: { ...common, images: [pictureUrl(first)] } }
	if (references.length === 0) return { endpoint: 'text2video', body: { ...common, aspect_ratio } }
	return { endpoint: 'reference2video', body: { ...common, aspect_ratio, images: references.map(pictureUrl) } }
}

function viduTaskState({ state = 'unknown', err_code }: Partial<ViduTask>): PollResult {
	const said = stringOf(err_code)
	switch (state) {
		case 'success':
			return { status: 'succeeded' }
		case 'failed':
			return { status: 'failed', message: said || reasonText('reported', { api, state }) }
		case 'created':
		case 'queueing':
		case 'processing':
			return { status: 'running' }
		// A missing or new state isn't taken for a failure: the task counts as briefly unreadable
		// and can be polled again.
		default:
			return { status: 'transient_error', message: said || reasonText('unknownState', { api, state }) }
	}
}
