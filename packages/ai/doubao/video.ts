import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { bearerKey, readJson, refusalIn, requiredBase, send, textOf, vendorHeaders } from '../http'
import { videoTaskAdapter } from '../videoTask'
import { seedanceContent } from './seedanceContent'

interface SeedanceTask {
	id: string
	status: string
	content: { video_url?: string } | null
	error: { code?: string; type?: string; message?: string } | null
}

export const createDoubaoVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const tasksUrl = `${requiredBase(context, 'Doubao video')}/contents/generations/tasks`
	const headers = vendorHeaders(context, { ...bearerKey(context), 'content-type': 'application/json' })
	return videoTaskAdapter<SeedanceTask>({
		name: 'Seedance',
		headers,
		submit: async (request) => {
			const body = JSON.stringify({ model, content: seedanceContent(request), generate_audio: request.audio })
			const response = await send(tasksUrl, { method: 'POST', headers, body })
			const answer = await readJson<SeedanceTask>(response)
			if (response.ok && textOf(answer.id)) return textOf(answer.id)
			throw new Error(`Seedance submit failed: ${refusalIn(answer) || `HTTP ${response.status}`}`)
		},
		statusUrl: (taskId) => `${tasksUrl}/${encodeURIComponent(taskId)}`,
		readStatus: seedanceTaskStatus,
		videoUrl: ({ content }) => {
			if (!content?.video_url) throw new Error('Seedance result missing video_url')
			return content.video_url
		},
		phrases: { busy: 'upstream error', queryFailed: 'fetchResult poll failed' },
		bareNetworkErrors: true,
	})
}

function seedanceTaskStatus({ status, content, error }: Partial<SeedanceTask>): PollResult {
	switch (status) {
		case 'succeeded':
			return content?.video_url
				? { status: 'succeeded' }
				: { status: 'failed', message: 'Seedance succeeded but video_url missing' }
		case 'failed':
		case 'expired':
		case 'cancelled': {
			const outcome = status === 'expired' ? 'Seedance timed out' : 'Seedance failed'
			const code = error?.code || error?.type
			const reason = textOf(error?.message).trim().slice(0, 200)
			return { status: 'failed', message: outcome + (code ? ` (${code})` : '') + (reason && `: ${reason}`) }
		}
		default:
			// Relays in front of the vendor answer so while they cannot reach it.
			if (!status && error) {
				return { status: 'transient_error', message: textOf(error.message) || 'Seedance relay error' }
			}
			return { status: 'running' }
	}
}
