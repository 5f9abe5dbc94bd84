import * as z from 'zod'
import { refusal } from './openai'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const notPermitted = 'Extra inputs are not permitted'

/** The errors with which servers with OpenAI's API refuse unknown fields. */
export const OBJECTIONS = {
	// OpenAI's own error names only the first unknown field.
	sentence: ([name]) => refusal(400, { message: `Unknown parameter: '${name}'.`, code: 'unknown_parameter' }),
	param: ([param]) => refusal(400, { message: 'Invalid value.', param }),
	'detail as a text': (names) => ({ status: 400, body: { detail: `Unsupported: ${names.join(', ')}` } }),
	'detail as a list': (names) => {
		const detail = names.map((name) => ({ type: 'extra_forbidden', loc: ['body', name], msg: notPermitted }))
		return { status: 422, body: { detail } }
	},
	'bare message': ([name]) => {
		const message = `1 validation error for ImageRequest\n${name}\n  ${notPermitted}`
		return { status: 400, body: { object: 'error', message, type: 'BadRequestError', param: null, code: 400 } }
	},
	'web page': () => ({ status: 400, body: Buffer.from('<html><h1>Bad Request</h1></html>') }),
} satisfies Record<string, (names: string[]) => VendorAnswer>

interface GatewayOptions {
	apiKey: string
	/** The model names that the gateway uses. */
	models: string[]
	/** Fields of an order that the gateway refuses. */
	unknown?: string[]
	objection?: keyof typeof OBJECTIONS
	/** The only sizes that its models draw. Any other is refused with this list. */
	sizes?: string[]
}

const Drawing = z.strictObject({
	model: z.string(),
	prompt: z.string().min(1),
	n: z.int().min(1).max(10).optional(),
	size: z
		.string()
		.regex(/^\d+x\d+$/)
		.optional(),
	response_format: z.enum(['url', 'b64_json']).optional(),
})
const SCHEMAS: Partial<Record<string, typeof Drawing>> = {
	'/v1/images/generations': Drawing,
	'/v1/images/edits': Drawing.extend({ images: z.array(z.strictObject({ image_url: z.string() })).min(1) }),
}

/** A company's own gateway for pictures. Tests may change the options while it runs. */
export const gateway =
	(options: GatewayOptions): VendorApi =>
	({ method, path, headers, body }) => {
		const { apiKey, models, unknown = [], objection = 'sentence', sizes } = options
		const schema = SCHEMAS[path]
		if (method !== 'POST' || !schema) return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) return refusal(401, { message: 'Invalid token' })
		if (!models.includes(body.model)) {
			return refusal(404, { message: `The model \`${body.model}\` does not exist.`, code: 'model_not_found' })
		}
		const refused = unknown.filter((name) => name in body)
		if (refused.length > 0) return OBJECTIONS[objection](refused)
		const { data, complaint } = checkBody(schema, body)
		if (!data) return refusal(400, { message: complaint ?? '' })
		if (sizes && data.size && !sizes.includes(data.size)) {
			const message = `Invalid value: '${data.size}'. Supported values are: ${sizes.map((size) => `'${size}'`).join(', ')}.`
			return refusal(400, { message, param: 'size', code: 'invalid_value' })
		}
		const picture = { b64_json: Buffer.from(PICTURE.png).toString('base64') }
		// GPT Image reports its usage in the same form, but a gateway's tokens have other prices.
		const usage = { input_tokens: 20, output_tokens: 1400 }
		return { body: { created: 1, data: Array(data.n ?? 1).fill(picture), usage } }
	}
