/*
 * Joins three parts into one vendor's API for tests: film tasks, pictures and chat texts. A chat
 * request goes to the text part under another path. Other requests are offered to the picture part
 * first, and reach the film part only if that returns undefined. Films and pictures share their
 * refusals for a wrong key, a model that is gone and a bad order, so a client meets the same codes
 * in both.
 */
import * as z from 'zod'
import { chatCompletions } from './chatCompletions'
import { filmTasks, type MediaVendorOptions } from './filmTasks'
import { PICTURE } from './pictures'
import type { VendorAnswer, VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const refused = (status: number, code: string, message: string): VendorAnswer => ({
	status,
	body: { error: { code, message } },
})

const KEY_REFUSED = refused(401, '1000', '身份验证失败')
const NO_SUCH_MODEL = refused(400, '1211', '模型不存在，请检查模型代码。')

const Prompt = z.string().min(1)
/** A public address, or a PNG or JPEG of at most 5 MB, to which base64 adds a third. */
const Picture = z
	.string()
	.regex(/^(https?:\/\/|data:image\/(png|jpeg);base64,.)/)
	.max(6_700_000)
/**
 * Each field may be left out, but the last check wants a prompt or a picture, so `{ duration: 5 }`
 * alone is refused. `image_url` takes one picture or exactly two.
 */
const CogVideoX3 = z
	.strictObject({
		model: z.string(),
		prompt: z.string().min(1).max(512),
		image_url: z.union([Picture, z.array(Picture).length(2)]),
		with_audio: z.boolean(),
		size: z.enum(['1280x720', '720x1280', '1024x1024', '1920x1080', '1080x1920', '2048x1080', '3840x2160']),
		duration: z.literal([5, 10]),
	})
	.partial()
	.refine(({ prompt, image_url }) => prompt || image_url, { error: 'prompt和image_url不能同时为空' })

const films = filmTasks({
	orderPath: '/api/paas/v4/videos/generations',
	models: { 'cogvideox-3': CogVideoX3 },
	taskPath: (taskId) => `/api/paas/v4/async-result/${taskId}`,
	filmPath: '/cogvideox.mp4',
	taken: (id) => ({ id, model: 'cogvideox-3', task_status: 'PROCESSING', request_id: 'r1' }),
	running: () => ({ model: 'cogvideox-3', task_status: 'PROCESSING' }),
	done: (_id, url) => ({ model: 'cogvideox-3', task_status: 'SUCCESS', video_result: [{ url, cover_image_url: url }] }),
	refusals: {
		key: KEY_REFUSED,
		noSuchModel: () => NO_SUCH_MODEL,
		// The schema's complaint becomes the message, under the same code that the picture part
		// uses.
		badOrder: (complaint) => refused(400, '1214', complaint),
	},
})

const GlmImage = z.strictObject({
	model: z.literal('glm-image'),
	prompt: Prompt,
	size: z.enum(['1280x1280', '1568x1056', '1056x1568', '1472x1088', '1088x1472', '1728x960', '960x1728']).optional(),
	watermark_enabled: z.boolean().optional(),
})

const images =
	({ apiKey, gone = [] }: MediaVendorOptions): VendorApi =>
	({ method, path, headers, body }) => {
		// This comes before the key check, because the picture is fetched without a key. A client
		// that sends one along gets a 400.
		if (path === '/glm.png') return headers.authorization ? { status: 400 } : { body: PICTURE.png }
		if (method !== 'POST' || path !== '/api/paas/v4/images/generations') return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) return KEY_REFUSED
		// This has to come before the schema. A model in `gone` is refused with 1211, while any
		// other name than glm-image fails the schema's literal and gets 1214.
		if (gone.includes(body.model)) return NO_SUCH_MODEL
		const { complaint } = checkBody(GlmImage, body)
		if (complaint !== undefined) return refused(400, '1214', complaint)
		return { body: { created: 1, data: [{ url: `http://${headers.host}/glm.png` }] } }
	}

/** Zhipu's films, pictures and texts. */
export function zhipu(options: MediaVendorOptions): VendorApi {
	const [makeFilm, paint, write] = [films(options), images(options), chatCompletions(options)]
	return (request) => {
		const isText = request.path === '/api/paas/v4/chat/completions'
		// The text part is asked under `/v1/chat/completions`, so the request is copied with that
		// path and the original stays unchanged.
		if (isText) return write({ ...request, path: '/v1/chat/completions' })
		return paint(request) ?? makeFilm(request)
	}
}
