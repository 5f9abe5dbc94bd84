import { reason } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { apiBase, bearerKey, type ErrorAnswer, httpError, jsonPost, listOf, readJson, send, vendorError } from '../http'
import { imageCount, imageReferences, imageResult } from '../imageAdapter'
import { type ListedImage, readImageList } from '../openai/imageList'

interface ImagesAnswer extends ErrorAnswer {
	data: ListedImage[]
}

export const createDoubaoImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${apiBase(context)}/images/generations`
	return {
		generate: async (request) => {
			const body = {
				model,
				prompt: request.prompt,
				response_format: 'b64_json',
				watermark: false,
				n: imageCount(request),
				image: imageReferences(request),
			}
			const response = await send(url, jsonPost(context, bearerKey(context), body))
			if (!response.ok) throw await httpError('Doubao image', response)

			const answer = await readJson<ImagesAnswer>(response)
			const list = listOf(answer.data)
			const nothing = reason('noData', { api: 'Doubao image generation', data: 'data' })
			if (list.length === 0) throw vendorError(answer, nothing)
			const images = await readImageList(list, {
				missing: reason('neitherData', { api: 'Doubao image' }),
				download: (status) => reason('downloadFailed', { api: 'Doubao result', code: `HTTP ${status}` }),
			})
			return imageResult(images)
		},
	}
}
