/*
 * Orders a film with one POST to the API's v2 path, then reads a status address until the task
 * ends, and takes the film's address from the same kind of answer. `videoTaskAdapter` runs these
 * steps; this code supplies the addresses, the order's body and the meaning of the answers. The
 * task id returned by `submit` is what links the steps.
 */
import { Failure, reason, reasonText, sentenceOf, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { filmContent } from '../filmContent'
import {
	bearerKey,
	type ErrorAnswer,
	parseApiError,
	readJson,
	refusalIn,
	refused,
	refusedWith,
	stringOf,
	vendorHeaders,
} from '../http'
import { assertReferenceLimits } from '../references'
import { postOrder, videoTaskAdapter } from '../videoTask'
import { minimaxHost } from './hosts'

const api = 'MiniMax'

interface TaskAnswer extends ErrorAnswer {
	task_id: string
	task: {
		status?: string
		content?: { url?: string } | null
		error?: { code?: string | number; message?: string } | null
	} | null
}

/** Films of `MiniMax-H3`. Unlike the older API, this one refuses orders with a proper HTTP status. */
export const createH3VideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = `${minimaxHost(context)}/v2`
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	return videoTaskAdapter<TaskAnswer>({
		api,
		headers,
		submit: async (request) => {
			// Comes before the request, so nothing has been ordered if this check throws.
			assertReferenceLimits(api, context.type, model, request)
			const { ratio, resolution = '', durationSec: duration } = request
			const body = { model, content: filmContent(api, request), resolution, ratio, duration }
			const url = `${base}/video_generation`
			const response = await postOrder(url, headers, JSON.stringify(body), reason('submitUnanswered', { api, url }))
			const answer = await readJson<TaskAnswer>(response)
			// An ok status without a task id also counts as a refusal, because there would be
			// nothing to poll.
			if (response.ok && answer.task_id) return String(answer.task_id)
			// MiniMax has a price for 768P, but not every host of the model accepts that resolution.
			if (response.status === 400 && resolution === '768P' && /resolution/i.test(refusalIn(answer)))
				throw refusedWith(
					context,
					response,
					parseApiError(answer),
					reason('otherResolution', { model, resolution, other: '2K' }),
				)
			throw refused(context, response, parseApiError(answer), reason('submitFailed', { api, status: response.status }))
		},
		// The id is a segment of the path here, so it is encoded to keep a character such as "/"
		// from changing the address.
		statusUrl: (taskId) => `${base}/query/video_generation/${encodeURIComponent(taskId)}`,
		readStatus: taskStatus,
		videoUrl: ({ task }) => {
			const url = stringOf(task?.content?.url)
			if (!url) throw new Failure(reason('resultLacks', { api: 'MiniMax result', member: 'content.url' }))
			return url
		},
		reasons: { unseen: 'keyRejected' },
	})
}

/**
 * `answer` keeps everything except the task, so `refusalIn` speaks about the call, while `error`
 * speaks about the film. A null or absent task gives an empty state and ends in the default case.
 */
function taskStatus({ task, ...answer }: Partial<TaskAnswer>): PollResult {
	const { status: state = '', error } = task ?? {}
	switch (state) {
		case 'succeeded':
			return { status: 'succeeded' }
		case 'queued':
		case 'running':
			return { status: 'running' }
		case 'failed':
		case 'cancelled':
		case 'expired': {
			// A code takes precedence over the state: an expired task without a code is reported
			// with "expired", but with a code the sentence names the code instead.
			const sentence = error?.code
				? reason('failedWith', { api, code: error.code })
				: reason('reported', { api, state })
			return { status: 'failed', message: sentenceOf(withDetail(sentence, stringOf(error?.message))) }
		}
		// Transient rather than failed, so that an unknown state doesn't give up a film that may
		// still be in progress.
		default:
			return { status: 'transient_error', message: refusalIn(answer) || reasonText('unknownStatus', { api }) }
	}
}
