import { reason } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { DEFAULT_API_HOSTS } from '../hosts'
import {
	bearerKey,
	type ErrorAnswer,
	fetchWithRetry,
	jsonPost,
	listOf,
	readJson,
	vendorError,
	versionedBase,
} from '../http'
import { imageCount, imageResult } from '../imageAdapter'
import { type ListedImage, readImageList } from './imageList'

const api = 'OpenAI images/generations'

interface ImagesAnswer extends ErrorAnswer {
	data: ListedImage[]
}

/** The nearest of the sizes that these models make. */
function sizeFor(ratio = ''): string | undefined {
	const [width, height] = ratio.split(':').map(Number)
	if (!width || !height) return undefined
	if (width === height) return '1024x1024'
	return width > height ? '1536x1024' : '1024x1536'
}

export const createOpenAiImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${versionedBase(context.baseURL || DEFAULT_API_HOSTS.openai)}/images/generations`
	return {
		generate: async (request) => {
			const isGptImage = model.includes('gpt-image-')
			const body = {
				model,
				prompt: request.prompt,
				n: imageCount(request),
				// These always answer inline, and refuse to be asked for it.
				response_format: isGptImage ? undefined : 'b64_json',
				size: isGptImage ? sizeFor(request.chosenRatio) : undefined,
			}
			const response = await fetchWithRetry(url, jsonPost(context, bearerKey(context), body))
			const answer = await readJson<ImagesAnswer>(response)
			if (!response.ok) throw vendorError(answer, reason('refused', { api: 'OpenAI image', status: response.status }))

			const list = listOf(answer.data)
			if (list.length === 0) throw vendorError(answer, reason('noData', { api, data: 'data' }))
			const images = await readImageList(list, {
				missing: reason('noData', { api, data: 'b64_json or url' }),
				download: (status) => reason('downloadFailed', { api: 'OpenAI image result', code: `HTTP ${status}` }),
			})
			return imageResult(images)
		},
	}
}
