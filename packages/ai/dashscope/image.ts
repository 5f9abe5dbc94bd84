/*
 * Turns an image request into one chat-shaped call to DashScope and collects the pictures from its
 * answer. The references and the prompt travel as parts of one user message, while size and count
 * go into separate parameters. A refused call is thrown with the vendor's code and words.
 * Otherwise the pictures of all choices become one flat list, which `readPictures` takes over.
 */
import { reason } from '#shared'
import type { AdapterFactory, ImageAdapter, ImageRequest } from '../contract'
import { apiBase, bearerKey, jsonPost, listOf, readJson, refusedWith, sendOrder, stringOf } from '../http'
import { imageCount } from '../imageAdapter'
import { readPictures } from '../readPictures'
import { referenceUrls } from '../references'
import { mediaHost } from './hosts'

const api = 'DashScope image'

interface Painted {
	output: { choices?: { message?: { content?: { image?: string }[] } }[] } | null
	message: string
	code: string
}

/** The sizes at "2K", the highest resolution. */
const SIZES: Record<string, [width: number, height: number] | undefined> = {
	'1:1': [2048, 2048],
	'16:9': [2688, 1536],
	'9:16': [1536, 2688],
	'4:3': [2304, 1728],
	'3:4': [1728, 2304],
	'3:2': [2496, 1664],
	'2:3': [1664, 2496],
	'21:9': [3072, 1280],
}

/** Returns `undefined` if there is no ratio, so that a picture can have the ratio of its references. */
function sizeOf({ ratio = '', resolution }: ImageRequest): string | undefined {
	// Halves both sides for "1K", so "16:9" gives "1344*768" instead of "2688*1536". Any other
	// resolution, also a missing one, gets the full size.
	const scale = resolution === '1K' ? 0.5 : 1
	return SIZES[ratio]?.map((side) => side * scale).join('*')
}

/**
 * Equals the `countsUpTo(6)` in the record. A request for 8 pictures is cut to 6 without an error.
 */
const MOST_A_CALL = 6

export const createDashscopeImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => ({
	generate: async (request, options) => {
		const references = referenceUrls('dashscope', model, request).map((image) => ({ image }))
		const order = {
			model,
			input: { messages: [{ role: 'user', content: [...references, { text: request.prompt }] }] },
			parameters: { size: sizeOf(request), n: Math.min(imageCount(request), MOST_A_CALL), watermark: false },
		}
		// The provider may have stored the text address, on which this path doesn't exist, so it
		// is converted first.
		const url = `${mediaHost(apiBase(context))}/services/aigc/multimodal-generation/generation`
		const response = await sendOrder(url, jsonPost(context, bearerKey(context), order))
		const { output, message, code, beginning } = await readJson<Painted>(response)
		if (!response.ok) {
			const said = { code, message: stringOf(message), beginning }
			throw refusedWith(context, response, said, reason('refused', { api, status: response.status }))
		}
		const painted = listOf(output?.choices).flatMap((choice) => listOf(choice.message?.content))
		return await readPictures(
			painted.map(({ image: url }) => ({ url })),
			options,
			{
				missing: reason('noData', { api, data: 'image' }),
				download: (status) => reason('downloadFailed', { api: 'DashScope result', code: `HTTP ${status}` }),
			},
		)
	},
})
