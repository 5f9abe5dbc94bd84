import { reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { apiBase, bearerKey, readJson, refusalIn, send, textOf, vendorHeaders } from '../http'
import { videoTaskAdapter } from '../videoTask'
import { seedanceContent } from './seedanceContent'

const api = 'Seedance'

interface SeedanceTask {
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
			const body = JSON.stringify({ model, content: seedanceContent(request), generate_audio: request.audio })
			const response = await send(tasksUrl, { method: 'POST', headers, body })
			const answer = await readJson<SeedanceTask>(response)
			if (response.ok && textOf(answer.id)) return textOf(answer.id)
			const said = refusalIn(answer) || reason('answered', { status: response.status })
			throw new Error(withDetail(reason('notSubmitted', { api }), said))
		},
		statusUrl: (taskId) => `${tasksUrl}/${encodeURIComponent(taskId)}`,
		readStatus: seedanceTaskStatus,
		videoUrl: ({ content }) => {
			if (!content?.video_url) throw new Error(reason('resultLacks', { api: 'Seedance result', member: 'video_url' }))
			return content.video_url
		},
		reasons: { busy: 'upstreamError', queryFailed: 'resultPollFailed' },
		bareNetworkErrors: true,
	})
}

function seedanceTaskStatus({ status, content, error }: Partial<SeedanceTask>): PollResult {
	switch (status) {
		case 'succeeded':
			return content?.video_url ? { status: 'succeeded' } : { status: 'failed', message: reason('noFilmUrl', { api }) }
		case 'failed':
		case 'expired':
		case 'cancelled': {
			const code = error?.code || error?.type
			const outcome = status === 'expired' ? 'expired' : 'failed'
			const sentence = code ? reason(`${outcome}With`, { api, code }) : reason(outcome, { api })
			return { status: 'failed', message: withDetail(sentence, textOf(error?.message).trim().slice(0, 200)) }
		}
		default:
			// Relays in front of the vendor answer so while they cannot reach it.
			if (!status && error) {
				return { status: 'transient_error', message: textOf(error.message) || reason('relayError', { api }) }
			}
			return { status: 'running' }
	}
}
