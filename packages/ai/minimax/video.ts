import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import {
	bearerKey,
	classifyHttpStatus,
	downloadResult,
	imageDataUrl,
	jsonPost,
	readJson,
	send,
	sniffImageMime,
	textOf,
	vendorHeaders,
	versionedBase,
} from '../http'
import { networkTrouble, VIDEO_MIME } from '../videoTask'

interface TaskAnswer {
	task_id: string
	status: string
	file_id: string
	base_resp: { status_msg?: string } | null
}

const messageOf = ({ base_resp }: Partial<TaskAnswer>) => textOf(base_resp?.status_msg)

export const createMinimaxVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = versionedBase(context.baseURL || DEFAULT_API_HOSTS.minimax)
	const headers = vendorHeaders(context, bearerKey(context))
	const ask = (path: string) => send(base + path, { headers })
	const askForTask = (taskId: string) => ask(`/query/video_generation?task_id=${taskId}`)

	return {
		submit: async (request) => {
			const { prompt } = request
			const body = { model, prompt, prompt_optimizer: true, ...minimaxFrames(request) }
			const response = await send(`${base}/video_generation`, jsonPost(context, bearerKey(context), body))
			const answer = await readJson<TaskAnswer>(response)
			if (response.ok && answer.task_id) return { vendorTaskId: String(answer.task_id) }
			throw new Error(messageOf(answer) || `MiniMax submit failed (HTTP ${response.status})`)
		},

		poll: async (taskId) => {
			const response = await askForTask(taskId).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			return response.ok ? minimaxTaskStatus(await readJson<TaskAnswer>(response)) : refusal(response.status)
		},

		fetchResult: async (taskId) => {
			const { file_id } = await readJson<TaskAnswer>(await askForTask(taskId))
			if (!file_id) throw new Error('MiniMax result missing file_id')
			const { file } = await readJson<{ file: { download_url?: string } | null }>(
				await ask(`/files/retrieve?file_id=${file_id}`),
			)
			const url = textOf(file?.download_url)
			if (!url) throw new Error('MiniMax result missing download_url')
			const { bytes } = await downloadResult(url, (status) => `Download failed (HTTP ${status})`)
			return { bytes, mimeType: VIDEO_MIME }
		},
	}
}

function refusal(status: number): PollResult {
	const messages = {
		transient: `HTTP ${status}`,
		auth: `MiniMax rejected the credentials (HTTP ${status}) — re-enter the API key`,
		fatal: `MiniMax poll failed (HTTP ${status})`,
	}
	const kind = classifyHttpStatus(status)
	return { status: kind === 'transient' ? 'transient_error' : 'failed', message: messages[kind] }
}

export function minimaxTaskStatus(answer: Partial<TaskAnswer>): PollResult {
	const message = messageOf(answer)
	switch (answer.status) {
		case 'Success':
			return { status: 'succeeded' }
		case 'Fail':
			return { status: 'failed', message: message || 'MiniMax reported Fail' }
		case 'Queueing':
		case 'Preparing':
		case 'Processing':
			return { status: 'running' }
		default:
			return { status: 'transient_error', message: message || 'Unknown MiniMax status' }
	}
}

const frameUrl = (image: Uint8Array, publicUrl?: string) =>
	publicUrl || imageDataUrl(image, sniffImageMime(image, ['jpeg', 'png'], 'jpeg'))

function minimaxFrames(request: VideoRequest): { first_frame_image?: string; last_frame_image?: string } {
	const { mode, firstFrameImage, firstFrameImageUrl, lastFrameImage, lastFrameImageUrl } = request
	const { referenceImages = [], referenceImageUrls = [] } = request
	if (mode === 'flf') {
		if (!firstFrameImage || !lastFrameImage) {
			throw new Error('MiniMax flf (fl2v) requires both firstFrameImage and lastFrameImage')
		}
		return {
			first_frame_image: frameUrl(firstFrameImage, firstFrameImageUrl),
			last_frame_image: frameUrl(lastFrameImage, lastFrameImageUrl),
		}
	}
	if (mode !== 'i2v') return {}
	if (referenceImages.length > 1) throw new Error(tooManyReferences(referenceImages.length))
	if (firstFrameImage) return { first_frame_image: frameUrl(firstFrameImage, firstFrameImageUrl) }
	if (!referenceImages[0]) throw new Error('MiniMax i2v requires a first frame image (firstFrameImage)')
	return { first_frame_image: frameUrl(referenceImages[0], referenceImageUrls[0]) }
}

const tooManyReferences = (count: number) =>
	`MiniMax video accepts only 1 reference image per request. ${count} currently connected. Disconnect the extra image ` +
	'connections, or switch to Doubao Seedance 2.0 which supports multi-subject references (use the model picker at ' +
	'the bottom of the node).'
