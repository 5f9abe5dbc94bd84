/*
 * Orders films from Zhipu's CogVideoX and follows their tasks. `buildCogVideoRequest` checks the
 * pictures and picks a size before anything is posted, so an order that can't be fulfilled fails
 * without a request. The id from the answer then goes into the status address, which
 * `videoTaskAdapter` asks both for polls and for the finished film.
 */
import { Failure, reason, reasonText } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import {
	apiBase,
	bearerKey,
	listOf,
	parseApiError,
	readJson,
	refusalIn,
	refusedWith,
	stringOf,
	vendorHeaders,
} from '../http'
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
			// Also reached if the status is OK but the answer has no id, as such a task could
			// never be polled.
			throw refusedWith(
				context,
				response,
				parseApiError(answer),
				reason('submitFailed', { api, status: response.status }),
			)
		},
		statusUrl: (taskId) => `${base}/async-result/${encodeURIComponent(taskId)}`,
		readStatus: cogVideoTaskStatus,
		videoUrl: ({ video_result, task_status = 'unknown' }) => {
			const url = stringOf(listOf(video_result)[0]?.url)
			if (url) return url
			const state = `task_status=${task_status}`
			throw new Failure(reason('filmWithoutUrl', { api, member: 'video_result.url', state }))
		},
	})
}

const MAX_PROMPT_LENGTH = 512

const RESOLUTIONS = ['720P', '1080P', '4K']
/** The sizes for each ratio, in the order of `RESOLUTIONS`. Some ratios have fewer. */
const SIZES: Partial<Record<string, string[]>> = {
	'16:9': ['1280x720', '1920x1080', '3840x2160'],
	'9:16': ['720x1280', '1080x1920'],
	'1:1': ['1024x1024'],
	'17:9': ['2048x1080'],
}

/** Returns `undefined` for the ratio `adaptive`, so that the film has the ratio of its frame. */
function sizeOf({ ratio = '', resolution = '' }: VideoRequest): string | undefined {
	const sizes = SIZES[ratio]
	// An unknown resolution has the index -1 and finds nothing, so the ratio's last size is used.
	// The same happens where a ratio has fewer sizes: "9:16" at "4K" looks for index 2 and ends
	// with 1080x1920.
	return sizes?.[RESOLUTIONS.indexOf(resolution)] ?? sizes?.at(-1)
}

/**
 * `JSON.stringify` leaves out fields that are `undefined`, so an empty prompt, a missing picture
 * or a ratio without sizes simply isn't sent.
 */
function buildCogVideoRequest(model: string, request: VideoRequest) {
	const { prompt, durationSec, audio } = request
	return {
		model,
		// `slice` may have left half a character at the end, which is removed.
		prompt: prompt.slice(0, MAX_PROMPT_LENGTH).replace(/[\uD800-\uDBFF]$/, '') || undefined,
		image_url: cogVideoPictures(model, request),
		with_audio: audio,
		size: sizeOf(request),
		duration: durationSec,
	}
}

/**
 * The number of pictures decides the form: two frames give a list, a single picture gives a plain
 * string, and none gives `undefined`.
 */
function cogVideoPictures(model: string, request: VideoRequest): string | string[] | undefined {
	const { mode, referenceVideoUrls = [], referenceAudioUrls = [] } = request
	const { first, last, references } = picturesOf(request)
	if (referenceVideoUrls.length + referenceAudioUrls.length > 0) throw new Failure(reason('onlyPictures', { model }))
	// Either sign is enough to demand both frames: the mode, or a last frame in an order of
	// another mode. The list has to begin with the first frame, as only the position tells the two
	// apart.
	if (mode === 'flf' || last) {
		if (!first || !last) throw new Failure(reason('needsBothFrames', { api }))
		return [pictureUrl(first), pictureUrl(last)]
	}
	const count = references.length
	if (count > 1) throw new Failure(reason('oneOrTwoPictures', { api, count }))
	// A first frame takes precedence over a reference, as there is room for only one picture here.
	const picture = first ?? references[0]
	return picture && pictureUrl(picture)
}

function cogVideoTaskStatus(answer: Partial<CogVideoTask>): PollResult {
	// The default stands in for a missing status, so that such an answer reaches the last case and
	// its message says what was wrong.
	const { task_status: status = '<missing>', error } = answer
	const said = refusalIn(answer)
	switch (status) {
		case 'SUCCESS':
			return { status: 'succeeded' }
		case 'FAIL':
			return {
				status: 'failed',
				message: said || stringOf(error?.code) || reasonText('reported', { api, state: status }),
			}
		case 'PROCESSING':
			return { status: 'running' }
		// Unknown states don't end the task, because the film may still be in the making.
		default:
			return { status: 'transient_error', message: said || reasonText('otherStatus', { api, state: status }) }
	}
}
