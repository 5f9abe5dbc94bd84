/*
 * Answers each picture order at once and keeps nothing between requests. An order passes the key,
 * the schema and then the model lists, and the first check that fails decides the error. The
 * answer holds either the picture itself or a link to a second route, which serves the same bytes.
 */
import * as z from 'zod'
import { PictureUrl } from './filmOrders'
import { PICTURE } from './pictures'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

interface SeedreamOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	picture?: Uint8Array
	/** Models that the vendor has switched off. */
	retired?: string[]
	/** Models that the account isn't allowed to use. */
	closed?: string[]
}

const MODELS = ['doubao-seedream-5-5-261028', 'doubao-seedream-5-0-pro-260628', 'doubao-seedream-5-0-flash-260915']

/**
 * Takes sizes such as `1280x720`, whose 921,600 pixels are just enough, and `4096x256`, whose
 * ratio is exactly 16. A text without numbers gives NaN, which fails each comparison, and a
 * missing height counts as 0, so both are refused.
 */
function isSize(size: string): boolean {
	const [width = 0, height = 0] = size.split('x').map(Number)
	const pixels = width * height
	return pixels >= 921_600 && pixels <= 4_624_220 && Math.max(width / height, height / width) <= 16
}

/**
 * Fields that aren't listed are refused, which is why even an ignored one has to be named.
 */
const Order = z.strictObject({
	model: z.string(),
	prompt: z.string().min(1),
	size: z.union([z.enum(['1K', '1.5K', '2K']), z.string().refine(isSize, 'size is out of range')]).default('2K'),
	image: z.union([PictureUrl, z.array(PictureUrl).max(10)]).optional(),
	response_format: z.enum(['url', 'b64_json']).default('url'),
	output_format: z.enum(['png', 'jpeg']).optional(),
	watermark: z.boolean().default(true),
	/** The vendor ignores this field. */
	n: z.unknown().optional(),
})

const refused = (status: number, code: string, message: string) => ({ status, body: { error: { code, message } } })

/** Volcengine Ark's pictures, one for each request. */
export const seedream =
	({ apiKey, picture = PICTURE.png, retired = [], closed = [] }: SeedreamOptions): VendorApi =>
	({ method, path, headers, body }) => {
		// Comes before the key check, since a download that carries the key is refused.
		if (method === 'GET' && path === '/files/picture')
			return headers.authorization ? { status: 400 } : { body: picture }
		if (method !== 'POST' || path !== '/api/v3/images/generations') return undefined
		if (headers.authorization !== `Bearer ${apiKey}`)
			return refused(401, 'AuthenticationError', 'The API key in the request is missing or invalid.')
		const { data, complaint } = checkBody(Order, body)
		if (!data) return refused(400, 'InvalidParameter', complaint!)
		const { model, size, response_format } = data
		// Checked first, so a closed model gets this error even if it is also retired or unknown.
		if (closed.includes(model)) {
			const message = `Your account 21 has not activated the model ${model}. Please activate the model service in the Ark Console.`
			return refused(404, 'ModelNotOpen', message)
		}
		if (!MODELS.includes(model) || retired.includes(model)) {
			const message = `The model or endpoint ${model} does not exist or you do not have access to it.`
			return refused(404, 'InvalidEndpointOrModel.NotFound', message)
		}
		const made =
			response_format === 'url'
				? { url: `http://${headers.host}/files/picture` }
				: { b64_json: Buffer.from(picture).toString('base64') }
		// `size` is repeated as it was ordered, or as `2K` if it was left out. The picture's bytes
		// don't depend on it.
		return { body: { model, created: 1, data: [{ ...made, size }], usage: { generated_images: 1 } } }
	}
