import * as z from 'zod'
import { chatCompletions } from './chatCompletions'
import { filmTasks, type MediaVendorOptions, PICTURE_ADDRESS } from './filmTasks'
import type { VendorAnswer, VendorApi } from './startVendor'

const refused = (status: number, code: string, message: string): VendorAnswer => ({
	status,
	body: { code, message, request_id: 'r1' },
})

const Prompt = z.string().min(1)
const Resolution = z.enum(['480P', '720P', '1080P'])
const Picture = z.string().regex(PICTURE_ADDRESS)
const pictures = (type: string, most: number) =>
	z
		.array(z.strictObject({ type: z.literal(type), url: Picture }))
		.min(1)
		.max(most)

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
/** In the order in which they stand: frames, or references, never both. */
const WAN_PARTS =
	/^(first_frame( last_frame)?|(reference_image ?){0,10}(reference_video ?){0,5}(reference_audio ?){0,5})$/
const wanMedia = z
	.array(WanPart)
	.min(1)
	.refine((media) => WAN_PARTS.test(media.map(({ type }) => type).join(' ')), { error: 'These do not go together' })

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
		key: refused(401, 'InvalidApiKey', 'Invalid API-key provided.'),
		noSuchModel: () => refused(400, 'InvalidParameter', 'Model not exist.'),
		badOrder: (complaint) => refused(400, 'InvalidParameter', complaint),
		request: ({ headers }) =>
			headers['x-dashscope-async'] === 'enable'
				? undefined
				: refused(403, 'AccessDenied', 'current user api does not support synchronous calls.'),
	},
})

/** Texts and films behind one key, each under an address of its own. */
export function dashscope(options: MediaVendorOptions): VendorApi {
	const [makeFilm, write] = [films(options), chatCompletions(options)]
	return (request) => {
		const [, textPath] = /^\/compatible-mode(\/v1\/.*)$/.exec(request.path) ?? []
		return textPath ? write({ ...request, path: textPath }) : makeFilm(request)
	}
}
