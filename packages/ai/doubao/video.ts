/*
 * Makes films as tasks of the Seedance API: an order is posted, the id in the answer names the
 * task, and the task's own URL then tells its state and the film's address. `videoTaskAdapter`
 * runs these steps with the URLs, headers and readers that it gets from here. The base URL and the
 * headers are worked out once per adapter, not per order.
 */
import { Failure, reason, reasonText, sentenceOf, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { filmContent } from '../filmContent'
import { apiBase, bearerKey, readJson, stringOf, vendorHeaders } from '../http'
import { assertReferenceLimits } from '../references'
import { postOrder, videoTaskAdapter } from '../videoTask'
import { filmCost, type MadeFilm } from './filmCost'
import { arkRefusal } from './refusal'

const api = 'Seedance'

interface SeedanceTask extends MadeFilm {
	id: string
	status: string
	content: { video_url?: string } | null
	error: { code?: string; type?: string; message?: string } | null
}

export const createDoubaoVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const tasksUrl = `${apiBase(context)}/contents/generations/tasks`
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	return videoTaskAdapter<SeedanceTask>({
		api,
		headers,
		submit: async (request) => {
			// Stands before the post, so a request that fails this check never becomes an order.
			assertReferenceLimits(api, context.type, model, request)
			const body = {
				model,
				content: filmContent(api, request),
				resolution: request.resolution?.toLowerCase(),
				// For a film with a first frame, the newer models only accept `adaptive`. `request.ratio` is `undefined` then.
				ratio: request.ratio ?? 'adaptive',
				// Without a duration the model chooses the length itself, and the vendor bills it.
				duration: request.durationSec,
				generate_audio: request.audio,
				watermark: false,
			}
			const unanswered = reason('submitUnanswered', { api, url: tasksUrl })
			// `JSON.stringify` leaves out members that are `undefined`, so a missing resolution,
			// duration or audio setting sends no field at all.
			const response = await postOrder(tasksUrl, headers, JSON.stringify(body), unanswered)
			const answer = await readJson<SeedanceTask>(response)
			// An ok status without an id still counts as a refusal, because there would be no task
			// to ask about.
			if (response.ok && stringOf(answer.id)) return stringOf(answer.id)
			throw arkRefusal(context, response, answer, model, reason('submitFailed', { api, status: response.status }))
		},
		// Escaped, so that a slash or a question mark in the id can't change the path.
		statusUrl: (taskId) => `${tasksUrl}/${encodeURIComponent(taskId)}`,
		readStatus: seedanceTaskStatus,
		videoUrl: ({ content }) => {
			// `seedanceTaskStatus` tests the same condition and reports such a task as failed. The
			// check here also narrows the type to a string.
			if (!content?.video_url) throw new Failure(reason('resultLacks', { api: 'Seedance result', member: 'video_url' }))
			return content.video_url
		},
		costUsd: (task) => filmCost(model, task),
		reasons: { busy: 'upstreamError', queryFailed: 'resultPollFailed' },
		bareNetworkErrors: true,
	})
}

function seedanceTaskStatus({ status, content, error }: Partial<SeedanceTask>): PollResult {
	switch (status) {
		case 'succeeded':
			return content?.video_url
				? { status: 'succeeded' }
				: { status: 'failed', message: reasonText('noFilmUrl', { api }) }
		case 'failed':
		case 'expired':
		case 'cancelled': {
			// `||` and not `??`, so that an empty code gives way to the type. An expired task with
			// a code uses the reason `expiredWith`, one without uses `expired`, and a cancelled
			// task is worded like a failed one.
			const code = error?.code || error?.type
			const outcome = status === 'expired' ? 'expired' : 'failed'
			const sentence = code ? reason(`${outcome}With`, { api, code }) : reason(outcome, { api })
			return {
				status: 'failed',
				message: sentenceOf(withDetail(sentence, stringOf(error?.message).trim().slice(0, 200))),
			}
		}
		default:
			// Relays answer with an error and without a status while they can't reach the vendor.
			if (!status && error) {
				return { status: 'transient_error', message: stringOf(error.message) || reasonText('relayError', { api }) }
			}
			// Any other status counts as running, and so does an answer with neither a status nor
			// an error.
			return { status: 'running' }
	}
}
