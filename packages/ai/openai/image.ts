import { nearestShape, pixelSizeOf, reason } from '#shared'
import type { AdapterFactory, ImageAdapter, ImageRequest } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	imageDataUrl,
	jsonPost,
	listOf,
	readJson,
	refused,
	saidIn,
	send,
	sniffImageMime,
	vendorError,
	versionedBase,
} from '../http'
import { imageCount } from '../imageAdapter'
import { recordOf } from '../vendors'
import { type ListedImage, readImageList } from './imageList'

const api = 'OpenAI images/generations'

interface ImagesAnswer extends ErrorAnswer {
	data: ListedImage[]
	usage: {
		output_tokens?: number
		input_tokens_details?: { text_tokens?: number; image_tokens?: number }
	} | null
}

/** Both sides are multiples of 16, and about a million pixels in all. */
const SIZES: Record<string, string | undefined> = {
	'1:1': '1024x1024',
	'16:9': '1536x864',
	'9:16': '864x1536',
	'4:3': '1280x960',
	'3:4': '960x1280',
	'3:2': '1536x1024',
	'2:3': '1024x1536',
	'21:9': '1792x768',
}

/** All that the first GPT Image models make, which some relays still have. */
const FIRST_SIZES = ['1024x1024', '1536x1024', '1024x1536']

function sizeFor(model: string, ratio = ''): string {
	const size = SIZES[ratio]
	if (!size) return 'auto'
	return /gpt-image-1/.test(model) ? nearestShape(pixelSizeOf(size)!, FIRST_SIZES) : size
}

/** Dollars a million tokens. */
const RATES = { text: 5, image: 8, output: 30 }

function costIn({ usage }: Partial<ImagesAnswer>): number | undefined {
	const { output_tokens = 0, input_tokens_details } = usage ?? {}
	if (!output_tokens) return undefined
	const { text_tokens = 0, image_tokens = 0 } = input_tokens_details ?? {}
	return (text_tokens * RATES.text + image_tokens * RATES.image + output_tokens * RATES.output) / 1_000_000
}

/** Relays serve other makers' models in the same way; they may know less of it. */
const isGptImage = (model: string) => /gpt-image/.test(model)

function orderOf(model: string, request: ImageRequest): object {
	const images = request.refImages?.map((bytes) => ({
		image_url: imageDataUrl(bytes, sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png')),
	}))
	const common = { model, prompt: request.prompt, n: imageCount(request), ...(images?.length && { images }) }
	if (!isGptImage(model)) return { ...common, response_format: 'b64_json' }
	return {
		...common,
		size: sizeFor(model, request.ratio),
		// Its price is known; that of `auto` isn't.
		quality: 'medium',
	}
}

export const createOpenAiImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const base = versionedBase(context.baseURL || recordOf('openai').host!)
	return {
		generate: async (request) => {
			const path = request.refImages?.length ? 'edits' : 'generations'
			const response = await send(
				`${base}/images/${path}`,
				jsonPost(context, bearerKey(context), orderOf(model, request)),
			)
			const answer = await readJson<ImagesAnswer>(response)
			const refusal = reason('refused', { api: 'OpenAI image', status: response.status })
			if (!response.ok) throw refused(context, response, saidIn(answer), refusal)

			const list = listOf(answer.data)
			if (list.length === 0) throw vendorError(answer, reason('noData', { api, data: 'data' }))
			const images = await readImageList(list, {
				missing: reason('noData', { api, data: 'b64_json or url' }),
				download: (status) => reason('downloadFailed', { api: 'OpenAI image result', code: `HTTP ${status}` }),
			})
			return { ...images, costUsd: costIn(answer) }
		},
	}
}
