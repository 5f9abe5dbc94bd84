/*
 * Plays a vendor's picture API for tests, with one older and two newer POST routes and a download
 * route. A request first passes the route table and the key check; then the handler checks the
 * model, and after it the body against a strict schema. The older handler answers with base64
 * pictures, while the newer ones answer with links to the download route, which serves the same
 * bytes.
 */
import * as z from 'zod'
import { PictureUrl } from './filmOrders'
import { minimaxError } from './minimaxVideo'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'

interface ImageOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	picture?: Uint8Array
	/** Models that the vendor has switched off. */
	retired?: string[]
}

const Prompt = z.string().min(1).max(1500)

const Image01 = z.strictObject({
	model: z.string(),
	prompt: Prompt,
	n: z.int().min(1).max(9).default(1),
	response_format: z.enum(['url', 'base64']).default('url'),
	aspect_ratio: z.enum(['1:1', '16:9', '4:3', '3:2', '2:3', '3:4', '9:16', '21:9']).optional(),
})

const isShape = (ratio: string) => {
	// '16:9' gives about 1.78 and passes, and so do the limits '1:3' and '3:1', while '4:1' fails.
	// Text without numbers gives NaN, and a missing height counts as 0 and gives Infinity, so both
	// fail the comparisons.
	const [width = 0, height = 0] = ratio.split(':').map(Number)
	return width / height >= 1 / 3 && width / height <= 3
}
const generation = {
	model: z.string(),
	prompt: z.string().min(1),
	n: z.int().min(1).max(10).default(1),
	size: z.literal('auto').optional(),
	aspect_ratio: z.string().refine(isShape, 'aspect_ratio').optional(),
	area: z.enum(['1K', '2K', '4K']).default('4K'),
	output_format: z.enum(['png', 'jpeg']).optional(),
	response_format: z.enum(['url', 'b64_json']),
	aigc_watermark: z.boolean().optional(),
}
const edited = {
	images: z
		.array(z.strictObject({ image_url: PictureUrl }))
		.min(1)
		.max(16),
}

/** The older model refuses requests with status 200 and a code in the answer. */
const refused = (status_code: number, status_msg: string) => ({ body: { base_resp: { status_code, status_msg } } })

/** MiniMax's pictures. `image-01` only takes a prompt, and H3 also takes references. */
export function minimaxImages({ apiKey, picture = PICTURE.png, retired = [] }: ImageOptions): VendorApi {
	const makeImage01 = ({ body }: VendorRequest): VendorAnswer => {
		if (body?.model !== 'image-01' || retired.includes(body.model))
			return refused(2013, `invalid params, model ${body?.model} does not exist`)
		const { data, complaint } = checkBody(Image01, body)
		if (!data) return refused(2013, `invalid params, ${complaint}`)
		const image_base64 = Array<string>(data.n).fill(Buffer.from(picture).toString('base64'))
		return { body: { data: { image_base64 }, base_resp: { status_code: 0, status_msg: 'success' } } }
	}
	const makeH3 = ({ body, headers }: VendorRequest, schema: z.ZodType<{ n: number }>): VendorAnswer => {
		if (body?.model !== 'MiniMax-H3-Image' || retired.includes(body.model))
			return minimaxError(400, 'bad_request_error', `invalid params, unknown model '${body?.model}' (2013)`)
		const { data, complaint } = checkBody(schema, body)
		if (!data) return minimaxError(400, 'bad_request_error', `invalid params, ${complaint} (2013)`)
		// The link repeats the host that the client used, so the download comes back to this same
		// server. With n = 3 the list holds three references to one object.
		return { body: { data: Array(data.n).fill({ url: `http://${headers.host}/files/picture` }), request_id: 'r1' } }
	}
	const answers: Record<string, (request: VendorRequest) => VendorAnswer> = {
		'/v1/image_generation': makeImage01,
		'/v1/images/generations': (request) => makeH3(request, z.strictObject(generation)),
		'/v1/images/edits': (request) => makeH3(request, z.strictObject({ ...generation, ...edited })),
	}
	return (request) => {
		const { method, path, headers } = request
		// This comes before the key check, since the link has to work without a key. A request
		// that still sends one gets status 400.
		if (method === 'GET' && path === '/files/picture')
			return headers.authorization ? { status: 400 } : { body: picture }
		const answer = method === 'POST' && answers[path]
		if (!answer) return undefined
		if (headers.authorization === `Bearer ${apiKey}`) return answer(request)
		const message = 'login fail: invalid api key'
		// Comparing the functions tells which API was asked. It works because the table holds
		// makeImage01 itself and not a wrapper around it.
		return answer === makeImage01 ? refused(1004, message) : minimaxError(401, 'authorized_error', `${message} (1004)`)
	}
}
