import type { AdapterFactory, ImageAdapter, MediaBytes } from '../contract'
import {
	bearerKey,
	fetchWithRetry,
	fromBase64,
	httpError,
	jsonPost,
	listOf,
	requiredBase,
	sniffImageMime,
	textOf,
	toItsEnd,
} from '../http'
import { imageCount, imageResult } from '../imageAdapter'
import { nearestMinimaxAspectRatio } from './aspectRatio'

interface ImageAnswer {
	data?: { image_base64?: string[] }
	base_resp?: { status_code?: number; status_msg?: string }
}

export const createMinimaxImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${requiredBase(context, 'MiniMax image')}/image_generation`

	async function generateOne(body: object): Promise<MediaBytes> {
		const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
		if (!response.ok) throw await httpError('MiniMax image generation', response)
		const answer: ImageAnswer | null = JSON.parse(await toItsEnd(response.text()))
		const { status_code: code = 0, status_msg: message } = answer?.base_resp ?? {}
		if (code !== 0) throw new Error(`MiniMax image generation failed: ${message || `status_code ${code}`}`)
		const inline = textOf(listOf(answer?.data?.image_base64)[0])
		if (!inline) throw new Error('MiniMax image generation returned no image')
		const bytes = fromBase64(inline)
		return { bytes, mimeType: sniffImageMime(bytes, ['png', 'jpeg'], 'png') }
	}

	return {
		generate: async (request) => {
			if (request.mode === 'i2i' || request.refImages?.length) {
				throw new Error('MiniMax image-01 only supports text-to-image (t2i), not image-to-image (i2i)')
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
