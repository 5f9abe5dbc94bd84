/*
 * Answers orders for pictures, where the path names the model and selects the schema for the body.
 * The result is ready in the same response and holds addresses on the called host, which the same
 * function serves.
 */
import * as z from 'zod'
import { PICTURE } from './pictures'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

/**
 * Sides must be multiples of 16: 1008 is 63 times 16 and passes, while 1000 is refused.
 */
const Side = z.int().min(256).max(2048).multipleOf(16)
const ImageSize = z.union([
	z.enum(['square_hd', 'square', 'portrait_4_3', 'portrait_16_9', 'landscape_4_3', 'landscape_16_9']),
	z.strictObject({ width: Side, height: Side }),
])
const common = { prompt: z.string().min(1), num_images: z.int().min(1).max(4).optional() }
const klein = { ...common, enable_prompt_expansion: z.boolean().optional() }
const Picture = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)

/**
 * The type promises `num_images` for all the models, since the answer reads it whichever schema
 * was used. Editing requires `image_size`, which the other models leave optional.
 */
const MODELS: Record<string, z.ZodType<{ num_images?: number }>> = {
	'/fal-ai/flux/dev': z.strictObject({ ...common, image_size: ImageSize.optional() }),
	'/blackforestlabs/flux-3/klein/text-to-image': z.strictObject({ ...klein, image_size: ImageSize.optional() }),
	'/blackforestlabs/flux-3/klein/edit-image': z.strictObject({
		...klein,
		image_size: ImageSize,
		image_urls: z.array(Picture).min(1).max(10),
	}),
}

/** fal's models for pictures, each at an address of its own. The pictures have to be fetched without the key. */
export const falImages =
	({ apiKey }: { apiKey: string }): VendorApi =>
	({ method, path, headers, body }) => {
		// Handled before the key is checked. A download that carries the key gets a 400.
		if (path === '/files/picture')
			return headers.authorization ? { status: 400 } : { headers: { 'content-type': 'image/png' }, body: PICTURE.png }
		if (method !== 'POST') return undefined
		if (headers.authorization !== `Key ${apiKey}`)
			return { status: 401, body: { detail: 'Cannot access application.' } }
		const schema = MODELS[path]
		if (!schema) return { status: 404, body: { detail: `Application ${path.slice(1)} not found` } }
		const { data, complaint } = checkBody(schema, body)
		if (!data) return { status: 422, body: { detail: [{ loc: ['body'], msg: complaint, type: 'value_error' }] } }
		const image = { url: `http://${headers.host}/files/picture`, width: 4, height: 3, content_type: 'image/png' }
		// The width and height are fixed and don't follow the ordered `image_size`.
		return { body: { images: Array(data.num_images ?? 1).fill(image) } }
	}
