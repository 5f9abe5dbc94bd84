/*
 * Answers orders for films and pictures the way a media vendor's HTTP API would. Films go through
 * `filmTasks`, which gets the paths, a schema for each model and the shapes of the answers, while
 * `agnesImages` handles a picture's order from key to body in a single request. Both refuse a
 * wrong key with the same answer. An ordered picture comes back as base64 or as an address on the
 * called host, and the same function also serves that address.
 */
import * as z from 'zod'
import { filmTasks, type MediaVendorOptions, PICTURE_ADDRESS } from './filmTasks'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const refused = (status: number, message: string, code?: string): VendorAnswer => ({
	status,
	body: { error: { message, code } },
})
const keyRefused = refused(401, 'invalid api key')

const Picture = z.string().regex(PICTURE_ADDRESS)
const Address = z.url({ protocol: /^https?$/ })

/**
 * Builds the schema for one film model from its sizes and its limits for references. With
 * `most.videos` at 0 the field may still be sent as an empty list, but a single entry is refused.
 * `images` is required in reference mode, even if it is empty.
 */
const films = (size: string[], most: { images: number; videos: number }) => {
	const common = {
		model: z.string(),
		prompt: z.string().min(1),
		seconds: z.string().regex(/^([4-9]|1[0-2])$/),
		size: z.enum(size, { error: `size must be ${size.join(', ')}` }),
		aspect_ratio: z.enum(['21:9', '16:9', '4:3', '1:1', '3:4', '9:16']).optional(),
	}
	return z.discriminatedUnion('mode', [
		z.strictObject({ ...common, mode: z.literal('text') }),
		z.strictObject({ ...common, mode: z.literal('keyframe'), first_frame: Picture, last_frame: Picture.optional() }),
		z.strictObject({
			...common,
			mode: z.literal('reference'),
			images: z.array(Picture).max(most.images),
			audios: z.array(Address).max(3).optional(),
			videos: z
				.array(z.strictObject({ url: Address }))
				.max(most.videos)
				.optional(),
		}),
	])
}

export const agnesFilms = filmTasks({
	orderPath: '/v1/videos',
	models: {
		'agnes-video-2.5': films(['720P', '1080P', '1K', '2K'], { images: 8, videos: 1 }),
		'agnes-video-2.5-flash': films(['720P'], { images: 5, videos: 0 }),
	},
	taskPath: (taskId, model) => `/agnesapi?video_id=${taskId}&model_name=${model}`,
	filmPath: '/agnes.mp4',
	// `id` is the same constant for each order, so a client has to keep `video_id` to tell its
	// films apart.
	taken: (video_id) => ({ id: 'task-1', video_id, status: 'queued' }),
	running: () => ({ id: 'task-1', status: 'in_progress', progress: 40 }),
	done: (_id, url) => ({ id: 'task-1', status: 'completed', progress: 100, metadata: { url } }),
	refusals: {
		key: keyRefused,
		noSuchModel: (model) => refused(404, `The model ${model} does not exist`),
		badOrder: (detail) => ({ status: 400, body: { detail } }),
	},
})

/**
 * Width divided by height for the accepted shapes. A size may differ from a shape by just under
 * 1%, because pixel counts are whole numbers: 1360x768 is 0.4% off 16:9 and passes, while 1344x768
 * is 1.6% off and fails.
 */
const SHAPES = [1, 3 / 4, 4 / 3, 16 / 9, 9 / 16, 2 / 3, 3 / 2, 21 / 9]
/**
 * A single source picture has to be sent as a plain string, since the list form needs at least
 * two.
 */
const Drawing = z.strictObject({
	model: z.string().regex(/^agnes-image-2\.[015]-flash$/),
	prompt: z.string().min(1),
	size: z
		.string()
		.regex(/^\d+x\d+$/)
		.refine((size) => {
			const [width = 0, height = 0] = size.split('x').map(Number)
			return SHAPES.some((shape) => Math.abs(width / height / shape - 1) < 0.01)
		}),
	extra_body: z.strictObject({
		response_format: z.enum(['b64_json', 'url']),
		image: z.union([Picture, z.array(Picture).min(2)]).optional(),
	}),
})

interface ImageOptions extends MediaVendorOptions {
	picture?: Uint8Array
	/** The vendor always answers with an address, even if the order asks for the picture itself. */
	linksOnly?: boolean
}

/** Agnes's pictures, one for each request. */
export const agnesImages =
	({ apiKey, picture = PICTURE.png, linksOnly, gone = [] }: ImageOptions): VendorApi =>
	({ method, path, headers, body }) => {
		// Comes before the checks of method and key, because the download must work without a key.
		// A client that sends its key along gets a 400, which makes the leak visible.
		if (path === '/agnes.png') return headers.authorization ? { status: 400 } : { body: picture }
		if (method !== 'POST' || path !== '/v1/images/generations') return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) return keyRefused
		const { data, complaint } = checkBody(Drawing, body)
		if (!data) return refused(400, complaint)
		// Checked after the schema, so a withdrawn model with a malformed order gets a 400 and not
		// this 404.
		if (gone.includes(data.model)) return refused(404, `The model ${data.model} does not exist`)
		const isLink = linksOnly || data.extra_body.response_format === 'url'
		const made = isLink
			? { url: `http://${headers.host}/agnes.png` }
			: { b64_json: Buffer.from(picture).toString('base64') }
		return { body: { created: 1, data: [made] } }
	}
