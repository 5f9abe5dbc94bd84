/*
 * Runs a film through three stages: `submit` returns a task id, `poll` translates the task's
 * state, and `fetchResult` turns the id into bytes. The last stage needs three requests in a row,
 * because the task names only a file id, the file's record holds the download address, and that
 * address yields the film. Since a refusal can arrive with status 200, every stage also looks at
 * what the answer contains. `poll` reports trouble as a result, whereas `submit` and `fetchResult`
 * throw.
 */
import { Failure, reason, reasonText } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import {
	bearerKey,
	classifyHttpStatus,
	downloadResult,
	type ErrorAnswer,
	failedAnswer,
	parseApiError,
	readJson,
	refusalIn,
	refused,
	stringOf,
	TemporaryError,
	vendorHeaders,
} from '../http'
import { neededPictures, pictureUrl } from '../videoPictures'
import { networkTrouble, postOrder, query, VIDEO_MIME } from '../videoTask'
import { minimaxBase } from './hosts'

const api = 'MiniMax'

interface TaskAnswer extends ErrorAnswer {
	task_id: string
	status: string
	file_id: string
	file: { download_url?: string } | null
}

/** Films of the models before H3. Their API refuses with status 200, and a film is fetched as a file of the account. */
export const createHailuoVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = minimaxBase(context)
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	const taskUrl = (taskId: string) => `${base}/query/video_generation?task_id=${taskId}`

	// Checks only the HTTP status. A refusal sent with status 200 passes through as an answer that
	// lacks the expected member, which `fetchResult` then hands to `missing`.
	async function ask(url: string): Promise<Partial<TaskAnswer>> {
		const response = await query(url, headers)
		if (response.ok) return await readJson<TaskAnswer>(response)
		throw failedAnswer(response.status, reason('queryFailed', { api, status: response.status }))
	}

	return {
		submit: async (request) => {
			const url = `${base}/video_generation`
			const body = JSON.stringify(orderOf(model, request))
			const response = await postOrder(url, headers, body, reason('submitUnanswered', { api, url }))
			const answer = await readJson<TaskAnswer>(response)
			// This condition also catches refusals with status 200, because they bring no task id.
			if (response.ok && answer.task_id) return { vendorTaskId: String(answer.task_id) }
			throw refused(context, response, parseApiError(answer), reason('submitFailed', { api, status: response.status }))
		},

		poll: async (taskId) => {
			// A failed request becomes a poll result here, so whatever isn't a `Response` on the
			// next line is already the value to return.
			const response = await query(taskUrl(taskId), headers).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			if (!response.ok) return refusal(response.status)
			// As the second argument of `then`, `networkTrouble` handles a body that can't be
			// read, but not an error thrown by `minimaxTaskStatus`.
			return await readJson<TaskAnswer>(response).then(minimaxTaskStatus, networkTrouble)
		},

		fetchResult: async (taskId) => {
			// The task is asked for again, because `poll` passes on only its state and not the
			// file id.
			const task = await ask(taskUrl(taskId))
			if (!task.file_id) throw missing('file_id', task)
			const answer = await ask(`${base}/files/retrieve?file_id=${task.file_id}`)
			const url = stringOf(answer.file?.download_url)
			if (!url) throw missing('download_url', answer)
			const { bytes } = await downloadResult(url, (status) => reason('filmNotLoaded', { status }))
			return { bytes, mimeType: VIDEO_MIME }
		},
	}
}

/**
 * The error for an answer without the film's address. If the vendor has refused the call, a later one may succeed,
 * because the film is finished.
 */
function missing(member: string, answer: Partial<TaskAnswer>): Error {
	const refusal = refusalIn(answer)
	return refusal ? new TemporaryError(refusal) : new Failure(reason('resultLacks', { api: 'MiniMax result', member }))
}

/**
 * A refused key says nothing about the film, so the task is "unseen" and not "lost". A transient
 * status leaves `task` out, and polling can go on.
 */
function refusal(status: number): PollResult {
	const messages = {
		transient: reasonText('answered', { status }),
		auth: reasonText('keyRejected', { api, status }),
		fatal: reasonText('pollFailed', { api, status }),
	}
	const kind = classifyHttpStatus(status)
	if (kind === 'transient') return { status: 'transient_error', message: messages[kind] }
	return { status: 'failed', message: messages[kind], task: kind === 'auth' ? 'unseen' : 'lost' }
}

/** The code for a wrong parameter. A poll's only parameter is the task id, so MiniMax doesn't know that task. */
const WRONG_PARAMETER = 2013

/**
 * The task's state decides first, and a refusal's text only supplies the message. An answer
 * without a state, such as a refusal with status 200, reaches the default case.
 */
export function minimaxTaskStatus(answer: Partial<TaskAnswer>): PollResult {
	const message = refusalIn(answer)
	switch (answer.status) {
		case 'Success':
			return { status: 'succeeded' }
		case 'Fail':
			return { status: 'failed', message: message || reasonText('reportedFail', { api }) }
		case 'Queueing':
		case 'Preparing':
		case 'Processing':
			return { status: 'running' }
		default: {
			// An answer with code 2013 and no known state gives a transient error whose task is
			// "lost"; with another code, `task` stays undefined.
			const task = answer.base_resp?.status_code === WRONG_PARAMETER ? 'lost' : undefined
			return { status: 'transient_error', message: message || reasonText('unknownStatus', { api }), task }
		}
	}
}

function orderOf(model: string, request: VideoRequest): object {
	const { prompt, durationSec: duration, resolution } = request
	const { first, last, references } = neededPictures(api, request)
	const count = references.length
	// The order has places for a first and a last frame only, so even one reference is an error,
	// thrown before anything is sent.
	if (count > 0) throw new Failure(reason('oneReference', { api: 'MiniMax video', count }))
	return {
		model,
		prompt,
		prompt_optimizer: true,
		duration,
		resolution,
		first_frame_image: first && pictureUrl(first),
		last_frame_image: last && pictureUrl(last),
	}
}
