import * as z from 'zod'
import type { VideoVendorOptions } from './geminiFilms'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'

const Prompt = z.string().min(1)
const Picture = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)

interface FilmApi {
	keyScheme?: string
	/** By the path that orders a film. */
	orders: Record<string, (body: VendorRequest['body']) => z.ZodType>
	taskPath: string
	taken: object
	running: object
	done(filmUrl: string): object
	refuse(status: number, message: string): VendorAnswer
	/** What else is wrong with a request. */
	complaintAbout?(request: VendorRequest): string | undefined
}

/** Films of all these are fetched without the key. */
const filmApi =
	({ keyScheme = 'Bearer', orders, taskPath, taken, running, done, refuse, complaintAbout }: FilmApi) =>
	({ apiKey, runningPolls = 0, video = new Uint8Array([0, 1, 2]) }: VideoVendorOptions): VendorApi => {
		let polls = 0
		return (request) => {
			const { method, path, headers, body } = request
			if (path === '/film.mp4') return headers.authorization ? { status: 400 } : { body: video }
			const schemaFor = method === 'POST' ? orders[path] : undefined
			if (!schemaFor && path !== taskPath) return undefined
			if (headers.authorization !== `${keyScheme} ${apiKey}`) return refuse(401, 'invalid api key')
			if (!schemaFor) return { body: polls++ < runningPolls ? running : done(`http://${headers.host}/film.mp4`) }
			const complaint = complaintAbout?.(request) ?? checkBody(schemaFor(body), body).complaint
			return complaint === undefined ? { body: taken } : refuse(400, complaint)
		}
	}

const Media = (type: string, max: number) =>
	z
		.array(z.strictObject({ type: z.literal(type), url: Picture }))
		.min(1)
		.max(max)
const MoreRatios = z.enum(['16:9', '9:16', '1:1', '4:3', '3:4', '4:5', '5:4', '9:21', '21:9'])
const WanRatios = z.enum(['16:9', '9:16', '1:1', '4:3', '3:4'])
const DashscopeParameters = { duration: z.int().min(2).max(15), resolution: z.enum(['480P', '720P', '1080P']) }

const HappyHorse = z.strictObject({ ...DashscopeParameters, ratio: MoreRatios }).partial()
const Wan = z.strictObject({ ...DashscopeParameters, ratio: WanRatios, audio: z.boolean() }).partial()
const order = (input: z.ZodRawShape, parameters: z.ZodType) =>
	z.strictObject({ model: z.string(), input: z.strictObject(input), parameters })

const DASHSCOPE_MODELS: Record<string, z.ZodType | undefined> = {
	'happyhorse-1.1-t2v': order({ prompt: Prompt }, HappyHorse),
	'happyhorse-1.1-i2v': order({ prompt: z.string(), media: Media('first_frame', 1) }, HappyHorse),
	'happyhorse-1.1-r2v': order({ prompt: Prompt, media: Media('reference_image', 9) }, HappyHorse),
	'wan2.6-t2v': order({ prompt: Prompt }, Wan),
	'wan2.6-i2v': order({ prompt: z.string(), img_url: Picture, audio_url: z.url().optional() }, Wan),
}

export const dashscopeFilms = filmApi({
	orders: {
		'/api/v1/services/aigc/video-generation/video-synthesis': ({ model }) =>
			DASHSCOPE_MODELS[model] ?? z.never({ error: 'Model not exist.' }),
	},
	taskPath: '/api/v1/tasks/film-1',
	taken: { output: { task_id: 'film-1', task_status: 'PENDING' }, request_id: 'r1' },
	running: { output: { task_id: 'film-1', task_status: 'RUNNING' } },
	done: (video_url) => ({ output: { task_id: 'film-1', task_status: 'SUCCEEDED', video_url } }),
	refuse: (status, message) => ({
		status,
		body: { code: status === 401 ? 'InvalidApiKey' : 'InvalidParameter', message, request_id: 'r1' },
	}),
	complaintAbout: ({ headers }) =>
		headers['x-dashscope-async'] === 'enable' ? undefined : 'current user api does not support synchronous calls.',
})

export const cogVideoFilms = filmApi({
	orders: {
		'/api/paas/v4/videos/generations': () =>
			z
				.strictObject({
					model: z.string().regex(/^cogvideox/),
					prompt: z.string().min(1).max(512),
					image_url: z.union([Picture, z.array(Picture).length(2)]),
					with_audio: z.boolean(),
					size: z.enum([
						'720x480',
						'1024x1024',
						'1280x960',
						'960x1280',
						'1920x1080',
						'1080x1920',
						'2048x1080',
						'3840x2160',
					]),
					duration: z.literal([5, 10]),
				})
				.partial()
				.refine(({ prompt, image_url }) => prompt || image_url, { error: 'prompt和image_url不能同时为空' }),
	},
	taskPath: '/api/paas/v4/async-result/film-1',
	taken: { id: 'film-1', model: 'cogvideox-3', task_status: 'PROCESSING' },
	running: { model: 'cogvideox-3', task_status: 'PROCESSING' },
	done: (url) => ({ model: 'cogvideox-3', task_status: 'SUCCESS', video_result: [{ url, cover_image_url: url }] }),
	refuse: (status, message) => ({ status, body: { error: { code: '1214', message } } }),
})

/** It takes bare base64, without the words of a data URL before it. */
const AgnesPicture = z.union([z.url({ protocol: /^https?$/ }), z.base64().min(1)])
const agnesCommon = {
	model: z.enum(['agnes-video-2.5', 'agnes-video-2.5-flash']),
	prompt: Prompt,
	seconds: z.string().regex(/^([4-9]|1[0-2])$/),
	size: z.enum(['720P', '1080P', '1K', '2K']),
	aspect_ratio: z.enum(['21:9', '16:9', '4:3', '1:1', '3:4', '9:16']).optional(),
}

export const agnesFilms = filmApi({
	orders: {
		'/v1/videos': () =>
			z.discriminatedUnion('mode', [
				z.strictObject({ ...agnesCommon, mode: z.literal('text') }),
				z.strictObject({
					...agnesCommon,
					mode: z.literal('keyframe'),
					first_frame: AgnesPicture,
					last_frame: AgnesPicture.optional(),
				}),
				z.strictObject({
					...agnesCommon,
					mode: z.literal('reference'),
					images: z.array(AgnesPicture).max(8),
					audios: z.array(z.url()).max(3).optional(),
					videos: z
						.array(z.strictObject({ url: z.url() }))
						.max(1)
						.optional(),
				}),
			]),
	},
	taskPath: '/agnesapi?video_id=film%201&model_name=agnes-video-2.5',
	taken: { id: 'task-1', video_id: 'film 1', status: 'queued' },
	running: { id: 'task-1', status: 'in_progress', progress: 40 },
	done: (url) => ({ id: 'task-1', status: 'completed', progress: 100, metadata: { url } }),
	refuse: (status, message) => ({ status, body: { error: { message } } }),
})
