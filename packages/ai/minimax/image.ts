/*
 * Makes pictures in a single call, with no task to poll. Models whose id begins with "image-01"
 * are served here, and others go to the H3 adapter. The pictures arrive as base64 text inside the
 * JSON answer and are decoded to bytes before they are returned.
 */
import { Failure, reason } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import { bearerKey, type ErrorAnswer, fromBase64, jsonPost, listOf, readJson, sendOrder, sniffImageMime } from '../http'
import { imageCount, imageResult } from '../imageAdapter'
import { createH3ImageAdapter } from './h3Image'
import { minimaxBase } from './hosts'
import { minimaxRefusal } from './refusal'

const api = 'MiniMax image generation'

interface ImageAnswer extends ErrorAnswer {
	data: { image_base64?: string[] } | null
}

/** `image-01` has an API of its own. */
export const createMinimaxImageAdapter: AdapterFactory<ImageAdapter> = (context, model) =>
	(model.startsWith('image-01') ? createImage01Adapter : createH3ImageAdapter)(context, model)

const createImage01Adapter: AdapterFactory<ImageAdapter> = (context, model) => ({
	generate: async (request) => {
		// Refuses pictures in the order before anything is sent, because the body below has no
		// field for them and would drop them silently.
		if (request.mode === 'i2i' || request.refImages?.length) {
			throw new Failure(reason('onlyFromText', { api: 'MiniMax' }))
		}
		const { prompt, ratio: aspect_ratio } = request
		const body = { model, prompt, aspect_ratio, n: imageCount(request), response_format: 'base64' }
		const url = `${minimaxBase(context)}/image_generation`
		const response = await sendOrder(url, jsonPost(context, bearerKey(context), body))
		const answer = await readJson<ImageAnswer>(response)
		// Empty strings are dropped, so an answer of [""] counts as having no picture and becomes
		// an error.
		const images = listOf(answer.data?.image_base64).filter((inline) => inline)
		if (images.length === 0) throw minimaxRefusal(context, response, answer, { api, data: 'image' })
		return imageResult(
			images.map((inline) => {
				// The answer doesn't state a format, so it is read from the bytes, with JPEG as
				// the fallback.
				const bytes = fromBase64(inline)
				return { bytes, mimeType: sniffImageMime(bytes, ['png', 'jpeg'], 'jpeg') }
			}),
		)
	},
})
