/*
 * Makes films through Agnes tasks: an order is posted, its task is polled, and the film's address
 * is read from the finished answer. `videoTaskAdapter` drives these steps, and the functions here
 * supply the vendor's part. `findAgnesVideoUrl` decides both whether a completed task counts as
 * succeeded and where the film is.
 */
import { Failure, reason, reasonText, sentenceOf } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, bearerKey, parseApiError, readJson, refusedWith, stringOf, vendorHeaders } from '../http'
import { postOrder, videoTaskAdapter } from '../videoTask'
import { buildAgnesVideoRequest } from './videoRequest'

const api = 'Agnes-AI'

interface AgnesTask {
	video_id: string
	task_id: string
	id: string
	status: string
	progress: number
	error: { message?: string } | null
}

export const createAgnesVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	// Orders go to a path below `/v1`, but the status is asked for outside it, so a `/v1` at the
	// end is cut off and added again for the order.
	const base = apiBase(context).replace(/\/v1$/, '')
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	return videoTaskAdapter<AgnesTask>({
		api,
		headers,
		submit: async (request) => {
			const url = `${base}/v1/videos`
			const body = JSON.stringify(buildAgnesVideoRequest(model, request))
			// The body's length in units of 1024 characters, for the message passed to
			// `postOrder`.
			const size = Math.round(body.length / 1024)
			const response = await postOrder(url, headers, body, reason('largeOrderUnanswered', { api, url, size }))
			const answer = await readJson<AgnesTask>(response)
			if (!response.ok) {
				const refusal = reason('upstreamError', { api: 'Agnes-AI video generation', status: response.status })
				throw refusedWith(context, response, parseApiError(answer), refusal)
			}
			const { video_id, task_id, id } = answer
			// The first id that isn't empty counts. `statusUrl` sends it as `video_id`, whichever
			// field it came from.
			const taskId = video_id || task_id || id
			if (taskId) return taskId
			throw new Failure(reason('noTaskId', { api }))
		},
		statusUrl: (taskId) =>
			`${base}/agnesapi?video_id=${encodeURIComponent(taskId)}&model_name=${encodeURIComponent(model)}`,
		readStatus: agnesTaskStatus,
		videoUrl: (answer) => {
			const url = findAgnesVideoUrl(answer)
			if (url) return url
			throw new Failure(reason('noFilmLink', { api, answer: describeAgnesResponse(answer) }))
		},
		reasons: { pollFailed: 'pollingFailed' },
		resultName: 'Agnes-AI result',
		bareNetworkErrors: true,
	})
}

function agnesTaskStatus(answer: Partial<AgnesTask>): PollResult {
	const { status, progress, error } = answer
	if (status === 'failed') {
		const message = stringOf(error?.message) || reason('failed', { api: 'Agnes-AI video generation' })
		return { status: 'failed', message: sentenceOf(message) }
	}
	// Any other status, even a missing one, means that the task still runs.
	if (status !== 'completed') return { status: 'running', ...(typeof progress === 'number' && { progress }) }
	if (findAgnesVideoUrl(answer)) return { status: 'succeeded' }
	// Completed but without an address. This is no final failure, since a later answer may contain
	// the address.
	const message = reasonText('completedWithoutLink', { api, answer: describeAgnesResponse(answer) })
	return { status: 'transient_error', message }
}

/** The fields in which the versions of the API return the film's address. */
const URL_PLACES = [
	['metadata', 'url'],
	['remixed_from_video_id'],
	['video_url'],
	['url'],
	['output'],
	['data', 'video_url'],
	['data', 'url'],
	['result', 'video_url'],
	['result', 'url'],
]
/**
 * For fields whose meaning isn't known, so the address must have a film's extension, followed by
 * `?`, `#` or the end.
 */
const FILM_ADDRESS = /^https?:\/\/.*\.(mp4|mov|webm|m4v)([?#]|$)/i

/**
 * The known places come first, in their order, and any http address there will do. Only then are
 * the other top-level values searched, and these must look like a film file.
 */
export function findAgnesVideoUrl(answer: object): string | undefined {
	// `Object(value)` turns null and undefined into an empty object, so `data.url` of an answer
	// without `data` gives undefined instead of throwing.
	const at = (place: string[]) => place.reduce<unknown>((value, name) => Object(value)[name], answer)
	const known = URL_PLACES.map((place) => stringOf(at(place))).find((text) => /^https?:/i.test(text))
	return known ?? Object.values(answer).find((value) => FILM_ADDRESS.test(stringOf(value)))
}

const describeAgnesResponse = (answer: object): string =>
	`keys: [${Object.keys(answer).join(', ')}]; response: ${JSON.stringify(answer).slice(0, 300)}`
