/*
 * Plays a queue for 3-D models, in which an order becomes a task that is polled and then read. A
 * POST to a model's path is checked against that model's schema and stored in `tasks`, and the
 * answer gives the addresses for its status and its result. The status counts its polls until the
 * task is completed, and the result names files on the called host. The tasks belong to one call
 * of `falQueue`, so orders and polls have to reach the same instance.
 */
import * as z from 'zod'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'
import { TRIANGLE } from './triangle'

const Picture = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)
const Words = (longest: number) => z.strictObject({ prompt: z.string().min(1).max(longest) })
/**
 * Limits the prompt by its UTF-8 bytes, unlike `Words`, which goes by the length of the string.
 * Most Chinese characters take three bytes, so 341 of them fit into 1024 bytes and 342 don't.
 */
const Bytes = (longest: number) =>
	z.strictObject({
		prompt: z
			.string()
			.min(1)
			.refine((prompt) => Buffer.byteLength(prompt) <= longest),
	})
const Faces = { face_limit: z.int().min(1000).max(1_500_000).optional() }

type File = 'model_glb' | 'model_obj' | 'model_mesh' | 'model_urls'
interface Model {
	order: z.ZodType
	/** The fields of the result that name the file. */
	files: File[]
}
const HUNYUAN_FILES: File[] = ['model_glb', 'model_urls']
const TRIPO_FILES: File[] = ['model_mesh', 'model_urls']

/**
 * The keys have no leading slash. The field for the picture differs between models
 * (`input_image_url`, `image_url` or the list `image_urls`), and the strict schemas refuse the
 * wrong one.
 */
const MODELS: Record<string, Model> = {
	'fal-ai/hunyuan3d-v3/text-to-3d': { order: Bytes(1024), files: HUNYUAN_FILES },
	'fal-ai/hunyuan3d-v3/image-to-3d': { order: z.strictObject({ input_image_url: Picture }), files: HUNYUAN_FILES },
	'fal-ai/hunyuan-3d/v3.1/pro/text-to-3d': { order: Bytes(1024), files: HUNYUAN_FILES },
	'fal-ai/hunyuan-3d/v3.1/pro/image-to-3d': {
		order: z.strictObject({ input_image_url: Picture }),
		files: HUNYUAN_FILES,
	},
	'fal-ai/hunyuan-3d/v3.1/rapid/text-to-3d': { order: Words(200), files: ['model_obj'] },
	'fal-ai/hunyuan-3d/v3.1/rapid/image-to-3d': {
		order: z.strictObject({ input_image_url: Picture }),
		files: ['model_obj'],
	},
	'tripo3d/h3.1/text-to-3d': { order: Words(1024).extend(Faces), files: TRIPO_FILES },
	'tripo3d/h3.1/image-to-3d': { order: z.strictObject({ image_url: Picture, ...Faces }), files: TRIPO_FILES },
	'meshy/v7.1/text-to-3d': { order: Words(600), files: HUNYUAN_FILES },
	'meshy/v7.1/image-to-3d': { order: z.strictObject({ image_url: Picture }), files: HUNYUAN_FILES },
	'fal-ai/meshy/v6/text-to-3d': { order: Words(600), files: HUNYUAN_FILES },
	'fal-ai/meshy/v6/image-to-3d': { order: z.strictObject({ image_url: Picture }), files: HUNYUAN_FILES },
	'fal-ai/hyper3d/rodin/v2.5/text-to-3d/fast': { order: Words(1024), files: ['model_mesh'] },
	'fal-ai/hyper3d/rodin/v2.5/fast': {
		order: z.strictObject({ image_urls: z.array(Picture).min(1) }),
		files: ['model_mesh'],
	},
}

export interface FalQueueOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How many polls are answered with “still running”. */
	runningPolls?: number
	/** The address that the answers give for this vendor, if it isn't the one that was called. */
	ownUrl?: string
}

/** fal's queue with its 3-D models. The results have to be fetched without the key. */
export function falQueue({ apiKey, runningPolls = 0, ownUrl }: FalQueueOptions): VendorApi {
	// A task's id is its index in this list, so entries must not be removed or reordered.
	const tasks: { files: File[]; polls: number }[] = []
	return ({ method, path, headers, body }) => {
		const host = `http://${headers.host}`
		if (path === '/files/model.glb') return headers.authorization ? { status: 400 } : { body: TRIANGLE }
		const model = method === 'POST' ? MODELS[path.slice(1)] : undefined
		// The address of a task begins with the first two parts of the model's address.
		const [, id, status] = /^\/[\w-]+\/[\w.-]+\/requests\/task-(\d+)(\/status)?$/.exec(path) ?? []
		// Neither an order for a known model nor the address of a task, so the request is left
		// unanswered here.
		if (!model && !id) return undefined
		if (headers.authorization !== `Key ${apiKey}`)
			return { status: 401, body: { detail: 'Cannot access application.' } }

		if (model) {
			const { complaint } = checkBody(model.order, body)
			const detail = [{ loc: ['body'], msg: complaint, type: 'value_error' }]
			if (complaint !== undefined) return { status: 422, body: { detail } }
			// `push` returns the new length, so the first task is `task-0`.
			const request_id = `task-${tasks.push({ files: model.files, polls: 0 }) - 1}`
			// Keeps the empty part before the first slash and two more:
			// `/fal-ai/hunyuan3d-v3/text-to-3d` gives `/fal-ai/hunyuan3d-v3`. The pattern for task
			// addresses expects exactly these two parts. `ownUrl` changes these addresses but not
			// those of the files.
			const url = `${ownUrl ?? host}${path.split('/').slice(0, 3).join('/')}/requests/${request_id}`
			return { body: { request_id, status_url: `${url}/status`, response_url: url } }
		}
		const task = tasks[Number(id)]
		if (!task) return { status: 404, body: { detail: 'Request not found' } }
		if (status) {
			// Compares before counting: with `runningPolls` at 2, two polls are told to wait and
			// the third sees the task completed. At 0 the first poll does.
			const isRunning = task.polls++ < runningPolls
			return isRunning ? { status: 202, body: { status: 'IN_PROGRESS' } } : { body: { status: 'COMPLETED' } }
		}
		const fileIn = (type: string) => ({
			url: `${host}/files/model.glb`,
			content_type: 'application/octet-stream',
			file_name: `model.${type}`,
		})
		// `model_urls` wraps the file in an object by format, while the other fields name it
		// directly. The address is the same in each case, and just the file name tells `obj` from
		// `glb`.
		const answered = task.files.map((name) => {
			return [name, name === 'model_urls' ? { glb: fileIn('glb') } : fileIn(name === 'model_obj' ? 'obj' : 'glb')]
		})
		return { body: Object.fromEntries(answered) }
	}
}
