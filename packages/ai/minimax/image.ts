import { reason, withDetail } from '#shared'
import type { AdapterFactory, ImageAdapter, MediaBytes } from '../contract'
import {
	apiBase,
	bearerKey,
	fetchWithRetry,
	fromBase64,
	httpError,
	jsonPost,
	listOf,
	sniffImageMime,
	textOf,
	toItsEnd,
} from '../http'
import { imageCount, imageResult } from '../imageAdapter'
import { nearestMinimaxAspectRatio } from './aspectRatio'

const api = 'MiniMax image generation'

interface ImageAnswer {
	data?: { image_base64?: string[] }
	base_resp?: { status_code?: number; status_msg?: string }
}

export const createMinimaxImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${apiBase(context)}/image_generation`

	async function generateOne(body: object): Promise<MediaBytes> {
		const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
		if (!response.ok) throw await httpError(api, response)
		const answer: ImageAnswer | null = JSON.parse(await toItsEnd(response.text()))
		const { status_code: code = 0, status_msg: message } = answer?.base_resp ?? {}
		if (code !== 0) throw new Error(withDetail(reason('failed', { api }), message || `status_code ${code}`))
		const inline = textOf(listOf(answer?.data?.image_base64)[0])
		if (!inline) throw new Error(reason('noData', { api, data: 'image' }))
		const bytes = fromBase64(inline)
		return { bytes, mimeType: sniffImageMime(bytes, ['png', 'jpeg'], 'png') }
	}

	return {
		generate: async (request) => {
			if (request.mode === 'i2i' || request.refImages?.length) {
				throw new Error(reason('onlyFromText', { api: 'MiniMax' }))
			}
			const body = {
				model,
				n: 1,
				prompt: request.prompt,
				response_format: 'base64',
				aspect_ratio: nearestMinimaxAspectRatio(request.ratio),
			}
			return imageResult(await Promise.all(Array.from({ length: imageCount(request) }, () => generateOne(body))))
		},
	}
}
