/*
 * Answers for a vendor that offers films, pictures and texts under one key. `dashscope` builds a
 * handler for each kind and picks by path: texts lie under a prefix that is removed before
 * `chatCompletions` sees the request, and other requests go to the pictures first and then to the
 * films. Films are ordered as tasks that are polled later, so they require the header for
 * asynchronous calls, while pictures are answered at once and refuse it. The schemas hold the
 * rules for each film model.
 */
import * as z from 'zod'
import { chatCompletions } from './chatCompletions'
import { filmTasks, type MediaVendorOptions, PICTURE_ADDRESS } from './filmTasks'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const refused = (status: number, code: string, message: string): VendorAnswer => ({
	status,
	body: { code, message, request_id: 'r1' },
})

const KEY_REFUSED = refused(401, 'InvalidApiKey', 'Invalid API-key provided.')
const NO_SUCH_MODEL = refused(400, 'InvalidParameter', 'Model not exist.')

const Prompt = z.string().min(1)
const Resolution = z.enum(['480P', '720P', '1080P'])
const Picture = z.string().regex(PICTURE_ADDRESS)
/**
 * A list of one to `most` pictures that all have the same role.
 */
const pictures = (type: string, most: number) =>
	z
		.array(z.strictObject({ type: z.literal(type), url: Picture }))
		.min(1)
		.max(most)

/**
 * Each parameter may be left out, but the `parameters` object itself must be sent, even if it is
 * empty. An unknown field in either object is refused.
 */
const happyHorse = (input: z.ZodRawShape, parameters: z.ZodRawShape = {}) => {
	const common = { resolution: Resolution, duration: z.int().min(3).max(15), watermark: z.boolean() }
	return z.strictObject({
		model: z.string(),
		input: z.strictObject(input),
		parameters: z.strictObject({ ...common, ...parameters }).partial(),
	})
}
const ratio = z.enum(['16:9', '9:16', '1:1', '4:3', '3:4', '4:5', '5:4', '9:21', '21:9'])

const WanParameters = {
	resolution: Resolution,
	ratio: z.enum(['16:9', '9:16', '1:1', '4:3', '3:4', 'adaptive']),
	duration: z.int().min(2).max(30),
	audio: z.boolean(),
	watermark: z.boolean(),
}
const wan = (input: z.ZodRawShape) =>
	z.strictObject({
		model: z.string(),
		input: z.strictObject({ prompt: Prompt, ...input }),
		parameters: z.strictObject(WanParameters).partial(),
	})

const Address = z.url({ protocol: /^https?$/ })
const WanPart = z.discriminatedUnion('type', [
	z.strictObject({ type: z.enum(['first_frame', 'last_frame', 'reference_image']), url: Picture }),
	z.strictObject({ type: z.enum(['reference_video', 'reference_audio']), url: Address }),
])
/** The allowed roles, in this order. Frames and references can't be mixed. */
const WAN_PARTS =
	/^(first_frame( last_frame)?|(reference_image ?){0,10}(reference_video ?){0,5}(reference_audio ?){0,5})$/
/**
 * Joins the roles with spaces and tests them as one text, so order counts. `first_frame
 * last_frame` passes, while a lone `last_frame` or a picture reference after a video reference
 * fails.
 */
const wanMedia = z
	.array(WanPart)
	.min(1)
	.refine((media) => WAN_PARTS.test(media.map(({ type }) => type).join(' ')), { error: 'These do not go together' })

/**
 * The differences between models matter to a client. With a picture to start from,
 * `happyhorse-1.1-i2v` takes no `ratio` and accepts an empty prompt. `wan3.0-video` needs `ratio`
 * to be sent as `adaptive` when it gets frames, so leaving it out is refused too. `wan2.6-i2v`
 * takes its picture as `img_url` and not in `media`.
 */
const MODELS = {
	'happyhorse-1.1-t2v': happyHorse({ prompt: Prompt }, { ratio }),
	'happyhorse-1.1-i2v': happyHorse({ prompt: z.string(), media: pictures('first_frame', 1) }),
	'happyhorse-1.1-r2v': happyHorse({ prompt: Prompt, media: pictures('reference_image', 9) }, { ratio }),
	'wan3.0-video': wan({ media: wanMedia.optional() }).refine(
		({ input, parameters }) => !/_frame/.test(JSON.stringify(input)) || parameters.ratio === 'adaptive',
		{ error: 'ratio must be adaptive with frames' },
	),
	'wan2.7-i2v': wan({ media: pictures('first_frame', 1) }),
	'wan2.6-t2v': wan({}),
	'wan2.6-i2v': wan({ img_url: Picture, audio_url: Address.optional() }),
}

const films = filmTasks({
	orderPath: '/api/v1/services/aigc/video-generation/video-synthesis',
	models: MODELS,
	taskPath: (taskId) => `/api/v1/tasks/${taskId}`,
	filmPath: '/dashscope.mp4?Expires=1',
	taken: (task_id) => ({ output: { task_id, task_status: 'PENDING' }, request_id: 'r1' }),
	running: (task_id) => ({ output: { task_id, task_status: 'RUNNING' } }),
	done: (task_id, video_url) => ({ output: { task_id, task_status: 'SUCCEEDED', video_url } }),
	refusals: {
		key: KEY_REFUSED,
		noSuchModel: () => NO_SUCH_MODEL,
		badOrder: (complaint) => refused(400, 'InvalidParameter', complaint),
		// An order for a film without this header is a synchronous call, which gets a 403.
		request: ({ headers }) =>
			headers['x-dashscope-async'] === 'enable'
				? undefined
				: refused(403, 'AccessDenied', 'current user api does not support synchronous calls.'),
	},
})

/**
 * The tuple allows exactly one message. Its parts are checked by joining their keys: two pictures
 * and a prompt give `imageimagetext`, which passes, while a prompt before a picture or a second
 * prompt fails.
 */
const Painting = z.strictObject({
	model: z.string(),
	input: z.strictObject({
		messages: z.tuple([
			z.strictObject({
				role: z.literal('user'),
				content: z
					.array(z.union([z.strictObject({ image: Picture }), z.strictObject({ text: Prompt })]))
					.refine((parts) => /^(image){0,3}text$/.test(parts.flatMap(Object.keys).join(''))),
			}),
		]),
	}),
	parameters: z
		.strictObject({
			size: z
				.string()
				.regex(/^\d+\*\d+$/)
				.refine((size) => {
					// The limit is on the area, not on each side: 2560*1600 has 4,096,000 pixels
					// and passes, since the limit is 4,194,304.
					const [width = 0, height = 0] = size.split('*').map(Number)
					return width * height <= 2048 * 2048
				}),
			n: z.int().min(1).max(6),
			watermark: z.boolean(),
		})
		.partial(),
})

const images =
	({ apiKey, gone = [] }: MediaVendorOptions): VendorApi =>
	({ method, path, headers, body }) => {
		// The query belongs to the compared path, so an address that lost it isn't served. A
		// request that carries the key gets a 400, because the download has to work without it.
		if (path === '/qwen.png?Expires=1') return headers.authorization ? { status: 400 } : { body: PICTURE.png }
		if (method !== 'POST' || path !== '/api/v1/services/aigc/multimodal-generation/generation') return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) return KEY_REFUSED
		if (headers['x-dashscope-async']) return refused(403, 'AccessDenied', 'does not support asynchronous calls.')
		// Runs before the schema, so a wrong model is reported as such even if the rest of the
		// order is malformed too.
		if (!/^qwen-image-3\.0(-pro)?$/.test(body.model) || gone.includes(body.model)) return NO_SUCH_MODEL
		const { data, complaint } = checkBody(Painting, body)
		if (!data) return refused(400, 'InvalidParameter', complaint)
		// One entry for each ordered picture, all with the same address. Without `n` there is one.
		const content = Array(data.parameters.n ?? 1).fill({ image: `http://${headers.host}/qwen.png?Expires=1` })
		const choices = [{ finish_reason: 'stop', message: { role: 'assistant', content } }]
		return { body: { output: { choices }, request_id: 'r1' } }
	}

/** DashScope's films, pictures and texts. */
export function dashscope(options: MediaVendorOptions): VendorApi {
	const [makeFilm, paint, write] = [films(options), images(options), chatCompletions(options)]
	return (request) => {
		// `/compatible-mode/v1/chat/completions` becomes `/v1/chat/completions`. A path without
		// the prefix leaves `textPath` undefined.
		const [, textPath] = /^\/compatible-mode(\/v1\/.*)$/.exec(request.path) ?? []
		// `paint` returns undefined for paths that aren't its own, and that lets `makeFilm` try. A
		// refusal from `paint` is an answer and ends the search.
		return textPath ? write({ ...request, path: textPath }) : (paint(request) ?? makeFilm(request))
	}
}
