/*
 * Orders one picture per call from Doubao, with ratio and resolution merged into one `size` text.
 * Failure is looked for twice: in the HTTP status, and then in the first entry of the list, which
 * can hold an error although the call succeeded. Only an entry that passes both goes on to
 * `readImageList`, together with the reasons for missing data and a failed download.
 */
import { reason } from '#shared'
import type { AdapterFactory, ImageAdapter, ImageRequest } from '../contract'
import {
	apiBase,
	bearerKey,
	type ErrorAnswer,
	jsonPost,
	listOf,
	parseApiError,
	readJson,
	refused,
	sendOrder,
} from '../http'
import { type ListedImage, readImageList } from '../openai/imageList'
import { referenceUrls } from '../references'
import { arkRefusal } from './refusal'

interface ImagesAnswer extends ErrorAnswer {
	data: (ListedImage & Partial<ErrorAnswer>)[]
}

/** The width and height for each ratio. Upright ratios swap the two. */
const SIDES: Record<string, Record<string, [width: number, height: number]>> = {
	'1K': {
		'1:1': [1024, 1024],
		'16:9': [1280, 720],
		'4:3': [1152, 864],
		'3:2': [1248, 832],
		'21:9': [1512, 648],
	},
	'1.5K': {
		'1:1': [1536, 1536],
		'16:9': [2048, 1152],
		'4:3': [1792, 1344],
		'3:2': [1872, 1248],
		'21:9': [2352, 1008],
	},
	'2K': {
		'1:1': [2048, 2048],
		'16:9': [2560, 1440],
		'4:3': [2304, 1728],
		'3:2': [2496, 1664],
		'21:9': [3024, 1296],
	},
}

/**
 * Returns an exact size such as "2048x2048", because the vendor has no field for the ratio. Without a ratio it returns
 * only the resolution, and the model chooses the ratio.
 */
function sizeOf(model: string, { ratio = '', resolution = '2K' }: ImageRequest): string {
	// Some Seedream 4 models make no smaller pictures.
	const name = model.includes('seedream-4') ? '2K' : resolution
	// Turns "9:16" into "16:9". An empty ratio stays empty and finds nothing in the table.
	const upright = ratio.split(':').toReversed().join(':')
	// The ratio is tried as given and then turned, with the sides swapped back: "9:16" at "2K"
	// finds [2560, 1440] and gives "1440x2560". `toReversed` makes a copy, whereas `reverse` would
	// change the shared table for later calls.
	const sides = SIDES[name]?.[ratio] ?? SIDES[name]?.[upright]?.toReversed()
	// A ratio that isn't in the table either way, such as "5:4", also falls back to the bare
	// resolution.
	return sides?.join('x') ?? name
}

export const createDoubaoImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const url = `${apiBase(context)}/images/generations`
	// The order has no field for a count, and `makesSingles` tells callers so.
	return {
		makesSingles: true,
		generate: async (request, options) => {
			const references = referenceUrls(context.type, model, request)
			// One reference goes out as a plain string and several as a list. Without references
			// `image` is undefined.
			const body = {
				model,
				prompt: request.prompt,
				size: sizeOf(model, request),
				image: references.length > 1 ? references : references[0],
				response_format: 'b64_json',
				output_format: 'png',
				watermark: false,
			}
			const response = await sendOrder(url, jsonPost(context, bearerKey(context), body))
			const answer = await readJson<ImagesAnswer>(response)
			const refusal = reason('refused', { api: 'Doubao image', status: response.status })
			if (!response.ok) throw arkRefusal(context, response, answer, model, refusal)

			const [picture] = listOf(answer.data)
			const nothing = reason('noData', { api: 'Doubao image generation', data: 'data' })
			// The error is read from the entry if there is one, and from the whole answer if the
			// list is empty.
			if (!picture || picture.error) throw refused(context, response, parseApiError(picture ?? answer), nothing)
			return await readImageList([picture], options, {
				missing: reason('neitherData', { api: 'Doubao image' }),
				download: (status) => reason('downloadFailed', { api: 'Doubao result', code: `HTTP ${status}` }),
			})
		},
	}
}
