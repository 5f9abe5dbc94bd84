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

export const createOpenAiImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${versionedBase(context.baseURL || DEFAULT_API_HOSTS.openai)}/images/generations`
	return {
		generate: async (request) => {
			const body = {
				model,
				prompt: request.prompt,
				n: imageCount(request),
				// These always answer inline, and refuse to be asked for it.
				response_format: model.includes('gpt-image-') ? undefined : 'b64_json',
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
