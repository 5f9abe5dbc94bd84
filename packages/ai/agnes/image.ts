import { reason } from '#shared'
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
import { imageCount, imageReferences, imageResult } from '../imageAdapter'

const SIZES: Record<string, string | undefined> = {
	'1:1': '1024x1024',
	'16:9': '1280x720',
	'9:16': '720x1280',
	'4:3': '1152x864',
	'3:4': '864x1152',
	'3:2': '1248x832',
	'2:3': '832x1248',
	'21:9': '1512x648',
}

export const createAgnesImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${apiBase(context)}/images/generations`

	async function generateOne(body: object): Promise<MediaBytes | undefined> {
		const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
		if (!response.ok) throw await httpError('Agnes-AI image generation', response)
		const answer: { data?: { b64_json?: string }[] } | null = JSON.parse(await toItsEnd(response.text()))
		const inline = textOf(listOf(answer?.data)[0]?.b64_json)
		if (!inline) return undefined
		const bytes = fromBase64(inline)
		return { bytes, mimeType: sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png') }
	}

	return {
		generate: async (request) => {
			const body = {
				model,
				prompt: request.prompt,
				// Reference sheets are asked for by a size that the vendor doesn't have.
				size: SIZES[request.ratio?.trim() ?? ''] ?? SIZES[request.chosenRatio ?? ''] ?? SIZES['1:1'],
				extra_body: { response_format: 'b64_json', image: imageReferences(request) },
			}
			const images = await Promise.all(Array.from({ length: imageCount(request) }, () => generateOne(body)))
			if (!images[0]) throw new Error(reason('noData', { api: 'Agnes-AI image generation', data: 'b64_json' }))
			return imageResult(images.filter((image) => image !== undefined))
		},
	}
}
