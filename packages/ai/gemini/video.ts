import { errorText, pixelSizeOf, reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, VideoRequest } from '../contract'
import { listOf, readJson, referenceMime, refusalIn, send, textOf, toBase64, vendorHeaders } from '../http'
import { videoTaskAdapter } from '../videoTask'
import { geminiBase } from './baseUrl'

const api = 'Veo'

interface Operation {
	name: string
	done: boolean
	error: { code?: number; message?: string } | null
	response: { generateVideoResponse?: { generatedSamples?: { video?: { uri?: string } }[] } } | null
}

export const createGeminiVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, modelId) => {
	const base = geminiBase(context)
	const headers = vendorHeaders(context, { 'content-type': 'application/json', 'x-goog-api-key': context.apiKey })
	return videoTaskAdapter<Operation>({
		api,
		headers,
		submit: async (request) => {
			const url = `${base}/models/${encodeURIComponent(modelId)}:predictLongRunning`
			const body = JSON.stringify(buildVeoRequest(request))
			const response = await send(url, { method: 'POST', headers, body }).catch((error: unknown) => {
				throw new Error(withDetail(reason('submitUnanswered', { api, url }), errorText(error)), { cause: error })
			})
			const answer = await readJson<Operation>(response)
			if (response.ok && textOf(answer.name)) return textOf(answer.name).replace(/^\//, '')
			throw new Error(withDetail(reason('submitFailed', { api, status: response.status }), refusalIn(answer)))
		},
		// Names come as "models/veo-…/operations/…" too: these are whole already.
		statusUrl: (name) => `${base}/${/(^|\/)operations\//.test(name) ? name : `operations/${name}`}`,
		readStatus: veoOperationStatus,
		videoUrl: (operation) => {
			const uri = textOf(samplesOf(operation)[0]?.video?.uri)
			if (uri) return uri
			throw new Error(withDetail(reason('noFilmUri', { api }), textOf(operation.error?.message)))
		},
		downloadNeedsKey: true,
	})
}

const samplesOf = ({ response }: Partial<Operation>) => listOf(response?.generateVideoResponse?.generatedSamples)

export function veoOperationStatus(operation: Partial<Operation>): PollResult {
	const { error, done } = operation
	if (error) {
		const { message, code = '?' } = error
		return { status: 'failed', message: textOf(message) || reason('errorCode', { api, code }) }
	}
	if (done !== true) return { status: 'running' }
	if (samplesOf(operation).length > 0) return { status: 'succeeded' }
	return { status: 'failed', message: reason('noSamples', { api }) }
}

const inlineImage = (bytes: Uint8Array) => ({ inlineData: { mimeType: referenceMime(bytes), data: toBase64(bytes) } })

/** Values that the vendor does not know are left out: it refuses the whole request for one. */
export function buildVeoRequest(request: VideoRequest) {
	const { prompt, firstFrameImage, lastFrameImage, referenceImages, ratio, size, durationSec } = request
	const image = firstFrameImage ?? referenceImages?.[0]
	const durationSeconds = oneOf(['4', '6', '8'], String(Math.round(durationSec ?? 0)))
	return {
		instances: [
			{
				prompt,
				...(image && { image: inlineImage(image) }),
				...(lastFrameImage && { lastFrame: inlineImage(lastFrameImage) }),
			},
		],
		parameters: {
			aspectRatio: oneOf(['16:9', '9:16'], ratio),
			resolution: veoResolution(size, durationSeconds),
			durationSeconds,
			numberOfVideos: 1,
			// The vendor animates pictures of adults only.
			personGeneration: image || lastFrameImage ? 'allow_adult' : 'allow_all',
		},
	}
}

const oneOf = (known: string[], value?: string) => known.find((entry) => entry === value)

function veoResolution(size = '', durationSeconds?: string): string | undefined {
	const lines = pixelSizeOf(size)?.lines
	const label = lines === undefined ? size.toLowerCase() : lines >= 2160 ? '4k' : lines >= 1080 ? '1080p' : '720p'
	// Anything finer takes eight seconds, which is also the length when none is given.
	const known = durationSeconds === '4' || durationSeconds === '6' ? ['720p'] : ['720p', '1080p', '4k']
	return oneOf(known, label)
}
