/*
 * Orders pictures in a single call and hands the usable entries of the answer to `readImageList`.
 * Reference pictures decide whether the order goes to the address for edits or for new pictures. A
 * refusal can show in the status or in the list itself, so both are checked before anything is
 * downloaded.
 */
import { reason } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { bearerKey, type ErrorAnswer, jsonPost, listOf, parseApiError, readJson, refused, sendOrder } from '../http'
import { imageCount } from '../imageAdapter'
import { type ListedImage, readImageList } from '../openai/imageList'
import { referenceUrls } from '../references'
import { minimaxHost } from './hosts'

const api = 'MiniMax image generation'

interface ImagesAnswer extends ErrorAnswer {
	/**
	 * An entry holds either a picture or an error of its own, so one order can succeed in part.
	 */
	data: (ListedImage & Partial<ErrorAnswer>)[]
}

/** Pictures of `MiniMax-H3-Image`. The answer comes once they are made, up to ten minutes later. */
export const createH3ImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => ({
	generate: async (request, options) => {
		const references = referenceUrls(context.type, model, request)
		const path = references.length > 0 ? 'edits' : 'generations'
		// Without references `images` is undefined, and `JSON.stringify` then leaves it out.
		const body = {
			model,
			prompt: request.prompt,
			images: references.length > 0 ? references.map((image_url) => ({ image_url })) : undefined,
			n: imageCount(request),
			size: 'auto',
			aspect_ratio: request.ratio,
			// Without `area` the vendor makes the largest and most expensive size.
			area: request.resolution ?? '1K',
			output_format: 'png',
			response_format: 'url',
			aigc_watermark: false,
		}
		const url = `${minimaxHost(context)}/v1/images/${path}`
		const response = await sendOrder(url, jsonPost(context, bearerKey(context), body))
		const answer = await readJson<ImagesAnswer>(response)
		// Checked only after the body has been read, because the vendor's message is in it.
		if (!response.ok)
			throw refused(context, response, parseApiError(answer), reason('refused', { api, status: response.status }))

		const list = listOf(answer.data)
		const made = list.filter(({ url, b64_json }) => url || b64_json)
		const missing = reason('noData', { api, data: 'image' })
		// If no entry has a picture, the first one's error gives the message. With an empty list
		// the answer itself is searched for it.
		if (made.length === 0) throw refused(context, response, parseApiError(list[0] ?? answer), missing)
		const download = (status: number) => reason('downloadFailed', { api: 'MiniMax image', code: `HTTP ${status}` })
		return await readImageList(made, options, { missing, download })
	},
})
