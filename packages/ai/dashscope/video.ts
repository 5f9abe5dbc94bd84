/*
 * Makes films through DashScope's tasks: an order returns a task id, and the status address for
 * that id later tells whether the film is done. `videoTaskAdapter` runs these steps, while the
 * functions here supply the order, the address and the reading of the answers. The base address
 * and the headers are worked out once for each adapter.
 */
import { Failure, reason, reasonText } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, bearerKey, readJson, refusedWith, stringOf, vendorHeaders } from '../http'
import { postOrder, videoTaskAdapter } from '../videoTask'
import { mediaHost } from './hosts'
import { buildDashscopeRequest } from './request'

const api = 'DashScope'

interface DashscopeTask {
	output: { task_id?: string; task_status?: string; video_url?: string; message?: string; code?: string } | null
	/** `message` and `code` tell why a request was refused. */
	message: string
	code: string
}

export const createDashscopeVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = mediaHost(apiBase(context))
	// The `x-dashscope-async` header makes DashScope answer at once with a task id instead of a
	// finished film.
	const headers = vendorHeaders(context, {
		...bearerKey(context),
		'content-type': 'application/json',
		'x-dashscope-async': 'enable',
	})
	return videoTaskAdapter<DashscopeTask>({
		api,
		headers,
		submit: async (request) => {
			const url = `${base}/services/aigc/video-generation/video-synthesis`
			const body = JSON.stringify(buildDashscopeRequest(model, request))
			const response = await postOrder(url, headers, body, reason('submitUnanswered', { api: 'DashScope video', url }))
			const { output, message, code, beginning } = await readJson<DashscopeTask>(response)
			// A good HTTP status isn't enough. Without a task id there is nothing to ask about
			// later, so such an answer is treated as a refusal.
			if (response.ok && output?.task_id) return output.task_id
			// Gives "message (code)", or just the one that is there, without a stray space or
			// empty brackets.
			const words = [stringOf(message), code && `(${code})`].filter(Boolean).join(' ')
			const refusal = reason('submitFailed', { api, status: response.status })
			throw refusedWith(context, response, { code, message: words, beginning }, refusal)
		},
		statusUrl: (taskId) => `${base}/tasks/${encodeURIComponent(taskId)}`,
		readStatus: dashscopeTaskStatus,
		// A task can succeed and still name no film, so the error carries the task's state to show
		// what was answered.
		videoUrl: ({ output }) => {
			if (output?.video_url) return output.video_url
			const state = `status=${output?.task_status ?? 'unknown'}`
			throw new Failure(reason('filmWithoutUrl', { api, member: 'video_url', state }))
		},
	})
}

/**
 * The vendor's message wins over its code, and both win over the general text. A missing or
 * unlisted state is a transient error and not a failure, and a null `output` ends there too.
 */
function dashscopeTaskStatus({ output }: Partial<DashscopeTask>): PollResult {
	const { task_status: status, message, code } = output ?? {}
	const said = stringOf(message) || stringOf(code)
	switch (status) {
		case 'SUCCEEDED':
			return { status: 'succeeded' }
		case 'FAILED':
		case 'CANCELED':
			return { status: 'failed', message: said || reasonText('reported', { api, state: status }) }
		case 'PENDING':
		case 'RUNNING':
			return { status: 'running' }
		default: {
			// DashScope forgets tasks after a day, and then answers `UNKNOWN`.
			const task = status === 'UNKNOWN' ? 'lost' : undefined
			return { status: 'transient_error', message: said || reasonText('unknownStatus', { api }), task }
		}
	}
}
