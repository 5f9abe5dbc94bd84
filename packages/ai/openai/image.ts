import { nearestShape, type PixelSize, pixelSizeOf, reason } from '#shared'
import type { AdapterFactory, ImageAdapter, ImageRequest } from '../contract'
import {
	bearerKey,
	type ErrorAnswer,
	imageDataUrl,
	jsonPost,
	listOf,
	parseApiError,
	readJson,
	refused,
	sendOrder,
	sniffImageMime,
	vendorError,
	versionedBase,
} from '../http'
import { imageCount } from '../imageAdapter'
import type { VendorRefusal } from '../refusals'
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

/** Both sides are multiples of 16. A picture has 1 to 1.6 million pixels. */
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

/** The only sizes that the first GPT Image models make, which some relays still have. */
const FIRST_SIZES = ['1024x1024', '1536x1024', '1024x1536']

function sizeFor(model: string, ratio = ''): string | undefined {
	const size = SIZES[ratio]
	return size && /gpt-image-1/.test(model) ? nearestShape(pixelSizeOf(size)!, FIRST_SIZES) : size
}

/** Dollars a million tokens. */
const RATES = { text: 5, image: 8, output: 30 }

function costIn({ usage }: Partial<ImagesAnswer>): number | undefined {
	const { output_tokens = 0, input_tokens_details } = usage ?? {}
	if (!output_tokens) return undefined
	const { text_tokens = 0, image_tokens = 0 } = input_tokens_details ?? {}
	return (text_tokens * RATES.text + image_tokens * RATES.image + output_tokens * RATES.output) / 1_000_000
}

/** Relays offer other makers' models through the same API, but these may not know all of its fields. */
const isGptImage = (model: string) => /gpt-image/.test(model)

type Order = Readonly<Record<string, unknown>>

function orderOf(model: string, request: ImageRequest): Order {
	const images = request.refImages?.map((bytes) => ({
		image_url: imageDataUrl(bytes, sniffImageMime(bytes, ['png', 'jpeg', 'webp'], 'png')),
	}))
	const common = { model, prompt: request.prompt, n: imageCount(request), ...(images?.length && { images }) }
	const size = sizeFor(model, request.ratio)
	if (!isGptImage(model)) return { ...common, ...(size && { size }), response_format: 'b64_json' }
	return {
		...common,
		size: size ?? 'auto',
		// The price of `medium` is known, but not that of `auto`.
		quality: 'medium',
	}
}

/** Members that some relays refuse. A picture can be made without them. */
const DISPENSABLE = ['size', 'response_format']

/** JSON writes a line break as "\n". Its "n" would otherwise count as the first letter of the next word. */
const wordsOf = (answer: object): string => JSON.stringify(answer).replace(/\\n/g, ' ')

/**
 * The size nearest to the refused one among those that the vendor's refusal lists. An upright picture only gets an
 * upright size, and a wide one a wide size. `undefined` if none is listed.
 */
function listedSize(refused: unknown, answer: object): string | undefined {
	const wanted = pixelSizeOf(String(refused))
	if (!wanted) return undefined
	const turnOf = ({ width, height }: PixelSize) => Math.sign(width - height)
	const growthTo = ({ width }: PixelSize) => Math.abs(width - wanted.width)
	const fitting = (wordsOf(answer).match(/\b\d+x\d+\b/g) ?? [])
		.map((size) => ({ size, pixels: pixelSizeOf(size)! }))
		.filter(({ size, pixels }) => size !== refused && turnOf(pixels) === turnOf(wanted))
		// Of sizes with the same aspect ratio, `nearestShape` takes the first.
		.sort((one, other) => growthTo(one.pixels) - growthTo(other.pixels))
		.map(({ size }) => size)
	return fitting.length > 0 ? nearestShape(wanted, fitting) : undefined
}

/**
 * The order without the `DISPENSABLE` members that the vendor's refusal names. If it names none and its meaning isn't
 * known, all of them are left out. `undefined` if leaving them out wouldn't help.
 */
function shortened(order: Order, answer: object, refusal: VendorRefusal): Order | undefined {
	// After a 502, for example, the picture may have been made and paid for.
	if (refusal.status !== 400 && refusal.status !== 422) return undefined
	const sent = DISPENSABLE.filter((member) => member in order)
	const said = wordsOf(answer)
	const named = sent.filter((member) => new RegExp(`\\b${member}\\b`).test(said))
	const refused = named.length > 0 || refusal.kind ? named : sent
	if (refused.length === 0) return undefined
	return Object.fromEntries(Object.entries(order).filter(([member]) => !refused.includes(member)))
}

export const createOpenAiImageAdapter: AdapterFactory<ImageAdapter> = (context, model) => {
	const base = versionedBase(context.baseURL || recordOf('openai').host!)

	/** `isFitted`: the size of the order is one that the vendor has listed. */
	async function draw(
		path: string,
		order: Order,
		signal?: AbortSignal,
		isFitted = false,
	): Promise<Partial<ImagesAnswer>> {
		const response = await sendOrder(`${base}/images/${path}`, jsonPost(context, bearerKey(context), order))
		const answer = await readJson<ImagesAnswer>(response)
		if (response.ok) return answer
		const sentence = reason('refused', { api: 'OpenAI image', status: response.status })
		const refusal = refused(context, response, parseApiError(answer), sentence)
		const rest = shortened(order, answer, refusal)
		if (!rest) throw refusal
		signal?.throwIfAborted()
		const size = isFitted || rest.size ? undefined : listedSize(order.size, answer)
		return await draw(path, size ? { ...rest, size } : rest, signal, isFitted || size !== undefined)
	}

	return {
		generate: async (request, options) => {
			const path = request.refImages?.length ? 'edits' : 'generations'
			const answer = await draw(path, orderOf(model, request), options?.signal)
			const list = listOf(answer.data)
			if (list.length === 0) throw vendorError(answer, reason('noData', { api, data: 'data' }))
			const images = await readImageList(list, options, {
				missing: reason('noData', { api, data: 'b64_json or url' }),
				download: (status) => reason('downloadFailed', { api: 'OpenAI image result', code: `HTTP ${status}` }),
			})
			// The rates are those of GPT Image. What the tokens of other models cost isn't known.
			return { ...images, costUsd: isGptImage(model) ? costIn(answer) : undefined }
		},
	}
}
