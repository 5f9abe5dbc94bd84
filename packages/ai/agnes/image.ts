/*
 * Orders one picture from the Agnes image endpoint. Ratio and resolution become a pixel size,
 * references go along, and the answer is either thrown as a refusal or read into picture bytes.
 * `makesSingles` tells callers that a call gives one picture whatever `n` says.
 */
import { pixelSizeOf, reason } from '#shared'
import type { AdapterFactory, ImageAdapter, ImageRequest } from '../contract'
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
import { referenceUrls } from '../references'

const api = 'Agnes-AI image generation'

/** The sizes at "1K". At "2K" a picture is twice as wide and twice as high, and so on. */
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

/**
 * A missing or unknown ratio counts as square. The number at the start of the resolution
 * multiplies both sides: "16:9" at "2K" turns 1280x720 into 2560x1440.
 */
function sizeOf({ ratio = '', resolution = '1K' }: ImageRequest): string {
	const { width, height } = pixelSizeOf(SIZES[ratio] ?? SIZES['1:1'])!
	const scale = Number.parseInt(resolution, 10)
	return `${width * scale}x${height * scale}`
}

export const createAgnesImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => ({
	makesSingles: true,
	generate: async (request, options) => {
		const references = referenceUrls('agnes', model, request)
		// A single reference is sent bare and several as a list. Without any, `image` is
		// undefined.
		const order = {
			model,
			prompt: request.prompt,
			size: sizeOf(request),
			extra_body: {
				response_format: 'b64_json',
				image: references.length > 1 ? references : references[0],
			},
		}
		const url = `${apiBase(context)}/images/generations`
		const response = await sendOrder(url, jsonPost(context, bearerKey(context), order))
		const answer = await readJson<ErrorAnswer & { data: ListedImage[] }>(response)
		if (!response.ok) {
			throw refusedWith(context, response, parseApiError(answer), reason('refused', { api, status: response.status }))
		}
		// Takes one picture at most, in keeping with `makesSingles`, even if the answer lists
		// more.
		return await readPictures(listOf(answer.data).slice(0, 1), options, {
			missing: reason('noData', { api, data: 'b64_json or url' }),
			download: (status) => reason('downloadFailed', { api: 'Agnes-AI result', code: `HTTP ${status}` }),
		})
	},
})
