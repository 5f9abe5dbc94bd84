/*
 * Makes a single picture from a prompt with Zhipu's image endpoint. The ratio becomes a fixed
 * size, the order is posted, and a refusal is thrown before any picture is read from the answer.
 */
import { Failure, reason } from '#shared'
import type { AdapterFactory, ImageAdapter } from '../contract'
import {
	apiBase,
	bearerKey,
	type ErrorAnswer,
	jsonPost,
	listOf,
	parseApiError,
	readJson,
	refusedWith,
	sendOrder,
} from '../http'
import type { ListedImage } from '../openai/imageList'
import { readPictures } from '../readPictures'

const api = 'Zhipu image'

/**
 * Some sizes only come close to their ratio: 1728x960 is 1.8, while 16:9 is about 1.78. Each side
 * is a multiple of 32.
 */
const SIZES: Record<string, string | undefined> = {
	'1:1': '1280x1280',
	'16:9': '1728x960',
	'9:16': '960x1728',
	'4:3': '1472x1088',
	'3:4': '1088x1472',
	'3:2': '1568x1056',
	'2:3': '1056x1568',
}

interface ImagesAnswer extends ErrorAnswer {
	data: ListedImage[]
}

export const createZhipuImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => ({
	makesSingles: true,
	generate: async ({ prompt, ratio = '', refImages = [] }, options) => {
		const count = refImages.length
		// Refused before anything is sent, because the order below has no field for reference
		// pictures.
		if (count > 0) throw new Failure(reason('fewerReferences', { model, limit: 0, count }))
		const order = { model, prompt, size: SIZES[ratio], watermark_enabled: false }
		const response = await sendOrder(
			`${apiBase(context)}/images/generations`,
			jsonPost(context, bearerKey(context), order),
		)
		// Read before the status is checked, because a refusal's details are in the body too.
		const answer = await readJson<ImagesAnswer>(response)
		if (!response.ok)
			throw refusedWith(context, response, parseApiError(answer), reason('refused', { api, status: response.status }))
		return await readPictures(listOf(answer.data).slice(0, 1), options, {
			missing: reason('noData', { api, data: 'url' }),
			download: (status) => reason('downloadFailed', { api: 'Zhipu result', code: `HTTP ${status}` }),
		})
	},
})
