/*
 * Plays several vendors that draw pictures within a single request, without tasks or polling. Each
 * vendor is a description with a path, a schema and the forms of its answers and refusals, which
 * imageApi turns into a handler once a test supplies the key. An order passes the path, the key
 * and the schema before the vendor's answer is built. No state is kept, so requests don't affect
 * each other.
 */
import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi } from './startVendor'
import { checkBody } from './textVendor'

export interface ImageVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	picture?: Uint8Array
}

const Reference = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)
/**
 * A single reference has to be a plain text, and an array needs at least two, so an array of one
 * is refused.
 */
const References = z.union([Reference, z.array(Reference).min(2)]).optional()
const Prompt = z.string().min(1)
const Count = z.int().min(1).max(10)

interface ImageApi<Schema extends z.ZodType> {
	path: RegExp
	keyScheme?: string
	schema: Schema
	/** `pictures` gives as many as are asked for, in base64. */
	answer(body: z.output<Schema>, pictures: (count: number) => string[], host: string): VendorAnswer
	/**
	 * Gets 401 for a wrong key and 400 for a bad order. A vendor may translate these, as MiniMax
	 * does with codes of its own.
	 */
	refuse(status: number, message: string): VendorAnswer
}

/**
 * The type of the schema is carried through to answer, so each vendor reads its own checked fields
 * without casts.
 */
const imageApi =
	<Schema extends z.ZodType>({ path, keyScheme = 'Bearer', schema, answer, refuse }: ImageApi<Schema>) =>
	({ apiKey, picture = PICTURE.png }: ImageVendorOptions): VendorApi =>
	(request) => {
		const { method, headers, body } = request
		// Serves the address that falImages hands out. It comes before the key check because a
		// request with a key is refused here.
		if (method === 'GET' && request.path === '/files/picture') {
			return headers.authorization ? { status: 400 } : { headers: { 'content-type': 'image/webp' }, body: picture }
		}
		if (method !== 'POST' || !path.test(request.path)) return undefined
		if (headers.authorization !== `${keyScheme} ${apiKey}`) return refuse(401, 'invalid api key')
		const { data, complaint } = checkBody(schema, body)
		if (complaint !== undefined) return refuse(400, complaint)
		// Repeats the same picture, so a test can count the pictures but not tell them apart.
		const pictures = (count: number) => Array<string>(count).fill(Buffer.from(picture).toString('base64'))
		return answer(data!, pictures, `http://${headers.host}`)
	}

const errorRecord = (status: number, message: string) => ({ status, body: { error: { message } } })
const listed = (pictures: string[]) => ({ body: { created: 1, data: pictures.map((b64_json) => ({ b64_json })) } })

/**
 * The refinement refuses response_format for models that start with gpt-image, even with the value
 * that the schema allows. Other models may send it or leave it out.
 */
export const openAiImages = imageApi({
	path: /^\/v1\/images\/generations$/,
	schema: z
		.strictObject({
			model: z.string(),
			prompt: Prompt,
			n: Count,
			response_format: z.literal('b64_json').optional(),
			size: z.enum(['1024x1024', '1536x1024', '1024x1536']).optional(),
		})
		.refine(({ model, response_format }) => !(model.startsWith('gpt-image') && response_format), {
			error: "Unknown parameter: 'response_format'.",
		}),
	answer: ({ n }, pictures) => listed(pictures(n)),
	refuse: errorRecord,
})

/**
 * Unlike openAiImages, it demands response_format and watermark in every order and accepts
 * references in image.
 */
export const seedream = imageApi({
	path: /^\/api\/v3\/images\/generations$/,
	schema: z.strictObject({
		model: z.string(),
		prompt: Prompt,
		response_format: z.literal('b64_json'),
		watermark: z.boolean(),
		n: Count,
		image: References,
	}),
	answer: ({ n }, pictures) => listed(pictures(n)),
	refuse: errorRecord,
})

/**
 * Any path below /fal-ai/ matches, and the body has no model field. The answer holds addresses
 * instead of base64, so it uses the host and ignores the pictures.
 */
export const falImages = imageApi({
	path: /^\/fal-ai\//,
	keyScheme: 'Key',
	schema: z.strictObject({ prompt: Prompt, num_images: Count }),
	answer: ({ num_images }, _pictures, host) => ({
		body: { images: Array(num_images).fill({ url: `${host}/files/picture`, width: 4, height: 3 }) },
	}),
	refuse: (status, detail) => ({ status, body: { detail } }),
})

export const minimaxImages = imageApi({
	path: /^\/v1\/image_generation$/,
	schema: z.strictObject({
		model: z.literal('image-01'),
		n: Count,
		prompt: Prompt,
		response_format: z.literal('base64'),
		aspect_ratio: z.enum(['1:1', '16:9', '4:3', '3:2', '2:3', '3:4', '9:16', '21:9']),
	}),
	answer: ({ n }, pictures) => ({
		body: { data: { image_base64: pictures(n) }, base_resp: { status_code: 0, status_msg: 'success' } },
	}),
	// It refuses with status 200 and a code in the answer.
	refuse: (status, status_msg) => ({ body: { base_resp: { status_code: status === 401 ? 1004 : 2013, status_msg } } }),
})
