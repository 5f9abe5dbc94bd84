import { reason } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import {
	bearerKey,
	classifyHttpStatus,
	downloadResult,
	type ErrorAnswer,
	failedAnswer,
	imageDataUrl,
	jsonPost,
	PassingError,
	readJson,
	refusalIn,
	send,
	sniffImageMime,
	textOf,
	vendorError,
	vendorHeaders,
	versionedBase,
} from '../http'
import { recordOf } from '../vendors'
import { networkTrouble, query, VIDEO_MIME } from '../videoTask'

const api = 'MiniMax'

interface TaskAnswer extends ErrorAnswer {
	task_id: string
	status: string
	file_id: string
	file: { download_url?: string } | null
}

export const createMinimaxVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, model) => {
	const base = versionedBase(context.baseURL || recordOf('minimax').host!)
	const headers = vendorHeaders(context, bearerKey(context))
	const taskUrl = (taskId: string) => `${base}/query/video_generation?task_id=${taskId}`

	async function ask(url: string): Promise<Partial<TaskAnswer>> {
		const response = await query(url, headers)
		if (response.ok) return await readJson<TaskAnswer>(response)
		throw failedAnswer(response.status, reason('queryFailed', { api, status: response.status }))
	}

	return {
		submit: async (request) => {
			const { prompt } = request
			const body = { model, prompt, prompt_optimizer: true, ...minimaxFrames(request) }
			const response = await send(`${base}/video_generation`, jsonPost(context, bearerKey(context), body))
			const answer = await readJson<TaskAnswer>(response)
			if (response.ok && answer.task_id) return { vendorTaskId: String(answer.task_id) }
			throw vendorError(answer, reason('submitFailed', { api, status: response.status }))
		},

		poll: async (taskId) => {
			const response = await query(taskUrl(taskId), headers).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			if (!response.ok) return refusal(response.status)
			return await readJson<TaskAnswer>(response).then(minimaxTaskStatus, networkTrouble)
		},

		fetchResult: async (taskId) => {
			const task = await ask(taskUrl(taskId))
			if (!task.file_id) throw missing('file_id', task)
			const answer = await ask(`${base}/files/retrieve?file_id=${task.file_id}`)
			const url = textOf(answer.file?.download_url)
			if (!url) throw missing('download_url', answer)
			const { bytes } = await downloadResult(url, (status) => reason('filmNotLoaded', { status }))
			return { bytes, mimeType: VIDEO_MIME }
		},
	}
}

/** The film is there: a vendor that refuses to say where may say so later. */
function missing(member: string, answer: Partial<TaskAnswer>): Error {
	const refusal = refusalIn(answer)
	return refusal ? new PassingError(refusal) : new Error(reason('resultLacks', { api: 'MiniMax result', member }))
}

function refusal(status: number): PollResult {
	const messages = {
		transient: reason('answered', { status }),
		auth: reason('keyRejected', { api, status }),
		fatal: reason('pollFailed', { api, status }),
	}
	const kind = classifyHttpStatus(status)
	if (kind === 'transient') return { status: 'transient_error', message: messages[kind] }
	return { status: 'failed', message: messages[kind], task: kind === 'auth' ? 'unseen' : 'lost' }
}

/** The task's id is the only one that a question has. */
const WRONG_PARAMETER = 2013

export function minimaxTaskStatus(answer: Partial<TaskAnswer>): PollResult {
	const message = refusalIn(answer)
	switch (answer.status) {
		case 'Success':
			return { status: 'succeeded' }
		case 'Fail':
			return { status: 'failed', message: message || reason('reportedFail', { api }) }
		case 'Queueing':
		case 'Preparing':
		case 'Processing':
			return { status: 'running' }
		default: {
			const task = answer.base_resp?.status_code === WRONG_PARAMETER ? 'lost' : undefined
			return { status: 'transient_error', message: message || reason('unknownStatus', { api }), task }
		}
	}
}

const frameUrl = (image: Uint8Array, publicUrl?: string) =>
	publicUrl || imageDataUrl(image, sniffImageMime(image, ['jpeg', 'png'], 'jpeg'))

function minimaxFrames(request: VideoRequest): { first_frame_image?: string; last_frame_image?: string } {
	const { mode, firstFrameImage, firstFrameImageUrl, lastFrameImage, lastFrameImageUrl } = request
	const { referenceImages = [], referenceImageUrls = [] } = request
	if (mode === 'flf') {
		if (!firstFrameImage || !lastFrameImage) throw new Error(reason('needsFrameImages', { api }))
		return {
			first_frame_image: frameUrl(firstFrameImage, firstFrameImageUrl),
			last_frame_image: frameUrl(lastFrameImage, lastFrameImageUrl),
		}
	}
	if (mode !== 'i2v') return {}
	const count = referenceImages.length
	if (count > 1) throw new Error(reason('oneReference', { api: 'MiniMax video', count }))
	if (firstFrameImage) return { first_frame_image: frameUrl(firstFrameImage, firstFrameImageUrl) }
	if (!referenceImages[0]) throw new Error(reason('needsFirstFrameImage', { api }))
	return { first_frame_image: frameUrl(referenceImages[0], referenceImageUrls[0]) }
}
