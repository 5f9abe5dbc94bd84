import * as z from 'zod'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'
import { TRIANGLE } from './triangle'

const Picture = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)
const FromText = z.strictObject({ prompt: z.string().min(1) })

/** What each family of models calls the picture. */
const MODELS: [RegExp, z.ZodType][] = [
	[/^\/(fal-ai\/hunyuan|tripo3d\/|fal-ai\/meshy\/).*\/text-to-3d$/, FromText],
	[/^\/fal-ai\/hunyuan.*\/image-to-3d$/, z.strictObject({ input_image_url: Picture })],
	[/^\/(tripo3d|fal-ai\/meshy)\/.*\/image-to-3d$/, z.strictObject({ image_url: Picture })],
]

export interface FalQueueOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How often it says that a model is still being made. */
	runningPolls?: number
	/** The host by which its answers name it. */
	ownUrl?: string
}

/** fal's queue, with the models that make 3-D. Results are fetched without the key. */
export function falQueue({ apiKey, runningPolls = 0, ownUrl }: FalQueueOptions): VendorApi {
	let polls = 0
	return ({ method, path, headers, body }) => {
		const host = `http://${headers.host}`
		if (path === '/files/model.glb') return headers.authorization ? { status: 400 } : { body: TRIANGLE }
		const task = `${path.split('/').slice(0, 3).join('/')}/requests/task-1`
		const [, schema] = MODELS.find(([model]) => model.test(path)) ?? []
		if (!schema && !path.startsWith(task)) return undefined
		if (headers.authorization !== `Key ${apiKey}`)
			return { status: 401, body: { detail: 'Cannot access application.' } }

		if (schema && method === 'POST') {
			const { complaint } = checkBody(schema, body)
			const detail = [{ loc: ['body'], msg: complaint, type: 'value_error' }]
			if (complaint !== undefined) return { status: 422, body: { detail } }
			const urls = { status_url: `${ownUrl ?? host}${task}/status`, response_url: `${ownUrl ?? host}${task}` }
			return { body: { request_id: 'task-1', ...urls } }
		}
		if (path === `${task}/status`) {
			const isRunning = polls++ < runningPolls
			return isRunning ? { status: 202, body: { status: 'IN_PROGRESS' } } : { body: { status: 'COMPLETED' } }
		}
		const file = { url: `${host}/files/model.glb`, content_type: 'application/octet-stream', file_name: 'model.glb' }
		return { body: { model_glb: file, model_urls: { glb: file, obj: null } } }
	}
}
