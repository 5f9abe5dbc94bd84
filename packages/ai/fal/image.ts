/*
 * Makes pictures with fal in a single exchange: the order is posted, the answer lists addresses,
 * and the pictures are downloaded from them, because the adapter returns bytes. A missing key
 * already fails when the adapter is created. A refusal carries the vendor's own message if the
 * body has one, else the beginning of the body.
 */
import { Failure, reason, withDetail } from '#shared'
import { assertReferences } from '../assertReferences'
import type { AdapterFactory, ImageAdapter } from '../contract'
import {
	apiBase,
	beginningOf,
	downloadPicture,
	jsonPost,
	listOf,
	parsedIfJson,
	readJson,
	refused,
	refusedWith,
	sendOrder,
	stringOf,
} from '../http'
import { joinAnswers } from '../joinAnswers'
import { falImageOrder } from './imageOrder'
import { falRefusalIn } from './refusal'

export const createFalImageAdapter: AdapterFactory<ImageAdapter> = (context, modelId) => {
	if (!context.apiKey) throw new Failure(reason('needsKey', { api: 'fal image' }))
	const url = `${apiBase(context)}/${modelId}`
	return {
		generate: async (request, options) => {
			assertReferences(context.type, modelId, request.refImages?.length ?? 0)
			const body = await falImageOrder(modelId, request)
			const response = await sendOrder(url, jsonPost(context, { authorization: `Key ${context.apiKey}` }, body))
			if (!response.ok) {
				// A body can be read only once but is needed both parsed and raw, so it is read as
				// text. If that fails, the status takes its place, such as `<502>`.
				const text = await response.text().catch(() => `<${response.status}>`)
				const message = falRefusalIn(Object(parsedIfJson(text)))
				const refusal = reason('failedWith', { api: 'fal image generation', code: response.status })
				if (message) throw refusedWith(context, response, { message }, refusal)
				throw refused(context, response, {}, withDetail(refusal, beginningOf(text, 500)))
			}

			const answer = await readJson<{ images: { url?: string }[] }>(response)
			const urls = listOf(answer.images)
				.map((image) => stringOf(image.url))
				.filter(Boolean)
			if (urls.length === 0) throw new Failure(reason('noResults', { api: 'fal' }))
			const failure = (code: number) => reason('downloadFailed', { api: 'fal image', code })
			const download = async (url: string) => {
				const { bytes, contentType } = await downloadPicture(url, failure, options)
				return { bytes, mimeType: contentType?.startsWith('image/') ? contentType : 'image/png' }
			}
			// `allSettled` waits for every download, whereas `Promise.all` would give up all
			// pictures at the first failure.
			return joinAnswers(await Promise.allSettled(urls.map(download)))
		},
	}
}
