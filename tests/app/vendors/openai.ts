/*
 * Plays OpenAI's model list and picture routes for tests. `MODELS` is the shared source: the list
 * route shows it, and `refuse` looks up the requested model in it. Both routes return undefined
 * for requests that aren't theirs and let `refuse` check the request before they answer with data.
 * The picture route also checks the body against the schema for its path and answers with copies
 * of one picture.
 */
import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'

export interface OpenAiOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	picture?: Uint8Array
	/** More models that the vendor has switched off. */
	retired?: string[]
}

/** The models, each with the day on which it will be switched off, if that is known. */
const MODELS: Record<string, string | null> = {
	'gpt-6.3-astra': null,
	'gpt-6.2-sol': null,
	'gpt-6.1-sol': null,
	'gpt-6.1-terra': null,
	'gpt-6-sol': null,
	'gpt-6-luna': null,
	'gpt-4o-mini': '2027-01-14',
	'gpt-image-2.6-flare': null,
	'gpt-image-2.6-sunburst': null,
	'gpt-image-2': '2027-02-10',
	'gpt-image-1.5': '2026-12-01',
}

/**
 * The given fields come last in the spread, so they replace the defaults, for example with another
 * type.
 */
export const refusal = (status: number, error: { message: string; code?: string; param?: string; type?: string }) => ({
	status,
	body: { error: { type: 'invalid_request_error', param: null, code: null, ...error } },
})

/** The error for a wrong key, or for a model that doesn't exist or is switched off. */
export function refuse(request: VendorRequest, { apiKey, retired = [] }: OpenAiOptions): VendorAnswer | undefined {
	const key = request.headers.authorization?.replace(/^Bearer /, '')
	if (key !== apiKey) {
		return refusal(401, { message: `Incorrect API key provided: ${key}.`, code: 'invalid_api_key' })
	}
	const { model } = request.body
	// A request for the list names no model, so the key is the only thing to check.
	if (request.method === 'GET') return undefined
	// A model without a known date gives null and an unknown name gives undefined, which the last
	// check relies on. hasOwn keeps names such as 'constructor' from finding something inherited.
	const end = Object.hasOwn(MODELS, model) ? MODELS[model] : undefined
	// Dates in this form sort like text. '2026-12-01' lies before the limit, so gpt-image-1.5 is
	// refused, while gpt-4o-mini with '2027-01-14' passes.
	if (retired.includes(model) || (end && end < '2026-12-31')) {
		return refusal(404, { message: `The model \`${model}\` has been deprecated.`, code: 'model_not_found' })
	}
	if (/^dall-e/.test(model)) {
		const message = `The model '${model}' does not exist.`
		return refusal(400, { message, type: 'image_generation_user_error', param: 'model', code: 'invalid_value' })
	}
	if (end !== undefined) return undefined
	const message = `The model \`${model}\` does not exist or you do not have access to it.`
	return refusal(404, { message, code: 'model_not_found' })
}

export const openAiModels =
	(options: OpenAiOptions): VendorApi =>
	(request) => {
		if (request.method !== 'GET' || request.path !== '/v1/models') return undefined
		const data = Object.entries(MODELS).map(([id, shutdown_date]) => {
			return { id, object: 'model', created: 1_790_000_000, owned_by: 'system', shutdown_date }
		})
		return refuse(request, options) ?? { body: { object: 'list', data } }
	}

const isDrawable = (size: string): boolean => {
	// '1024x1024' passes, and '3840x2160' just reaches the upper limit of pixels. '1000x1000'
	// fails because 1000 isn't a multiple of 16, and '512x512' because 262,144 pixels are too few.
	const [width = 0, height = 0] = size.split('x').map(Number)
	const isRound = width % 16 === 0 && height % 16 === 0 && Math.max(width, height) <= 3840
	const pixels = width * height
	return isRound && Math.max(width / height, height / width) <= 3 && pixels >= 655_360 && pixels <= 8_294_400
}

const Generation = z.strictObject({
	model: z.string(),
	prompt: z.string().min(1).max(32_000),
	n: z.int().min(1).max(10).default(1),
	size: z
		.union([
			z.literal('auto'),
			z
				.string()
				.regex(/^\d+x\d+$/)
				.refine(isDrawable),
		])
		.default('auto'),
	quality: z.enum(['low', 'medium', 'high', 'xhigh', 'max', 'auto']).default('auto'),
	background: z.enum(['transparent', 'opaque', 'auto']).default('auto'),
	output_format: z.enum(['png', 'webp', 'jpeg']).default('png'),
	moderation: z.enum(['auto', 'low']).optional(),
})
const Edit = Generation.extend({
	images: z
		.array(z.strictObject({ image_url: z.string().regex(/^(https:\/\/|data:image\/(png|jpeg|webp);base64,.)/) }))
		.min(1)
		.max(16),
})
const SCHEMAS: Record<string, typeof Generation | typeof Edit> = {
	'/v1/images/generations': Generation,
	'/v1/images/edits': Edit,
}

/** OpenAI's pictures, with and without references. */
export const openAiImages =
	(options: OpenAiOptions): VendorApi =>
	(request) => {
		const schema = SCHEMAS[request.path]
		if (request.method !== 'POST' || !schema) return undefined
		const refused = refuse(request, options)
		if (refused) return refused
		const { data, complaint } = checkBody(schema, request.body)
		if (!data) return refusal(400, { message: complaint ?? '' })
		const b64_json = Buffer.from(options.picture ?? PICTURE.png).toString('base64')
		const { n, size, quality, output_format } = data
		// Two references count as 500 tokens, so input_tokens becomes 520. Only the schema for
		// edits has images, hence the test with `in`.
		const image_tokens = 'images' in data ? 250 * data.images.length : 0
		return {
			body: {
				...{ created: 1_798_761_600, size, quality, output_format },
				data: Array(n).fill({ b64_json }),
				usage: {
					...{ input_tokens: 20 + image_tokens, output_tokens: 1400 * n },
					input_tokens_details: { text_tokens: 20, image_tokens },
				},
			},
		}
	}
