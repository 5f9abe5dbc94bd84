import * as z from 'zod'
import { chatCompletions } from './chatCompletions'
import { filmTasks, type MediaVendorOptions, PICTURE_ADDRESS } from './filmTasks'
import type { VendorAnswer, VendorApi } from './startVendor'

const refused = (status: number, code: string, message: string): VendorAnswer => ({
	status,
	body: { error: { code, message } },
})

const Picture = z.string().regex(PICTURE_ADDRESS)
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
		key: refused(401, '1000', '身份验证失败'),
		noSuchModel: () => refused(400, '1211', '模型不存在，请检查模型代码。'),
		badOrder: (complaint) => refused(400, '1214', complaint),
	},
})

/** Texts and films, side by side behind "/api/paas/v4". */
export function zhipu(options: MediaVendorOptions): VendorApi {
	const [makeFilm, write] = [films(options), chatCompletions(options)]
	return (request) => {
		const isText = request.path === '/api/paas/v4/chat/completions'
		return isText ? write({ ...request, path: '/v1/chat/completions' }) : makeFilm(request)
	}
}
