/*
 * Plays a film vendor's task API in memory. A POST is checked by the schema, then by the model
 * table, then by `complaintAbout`, and an accepted order is stored under a new id. GETs on that id
 * answer `running` for a while, then report a failure or a link to the film, which is fetched by a
 * route of its own. The stored orders and the poll counter live as long as one call of `seedance`.
 */
import * as z from 'zod'
import { Content, complaintAboutRoles, countRoles, FILM, type FilmVendorOptions } from './filmOrders'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const TASKS = '/api/v3/contents/generations/tasks'
const refused = (status: number, code: string, message: string) => ({ status, body: { error: { code, message } } })

const SMALL = ['480p', '720p']
const NEWER = { seconds: [4, 30], sound: true, takesRatioWithFrame: false }
/**
 * `images` is set here but not in `NEWER`, whose models differ in it and have to add it
 * themselves.
 */
const OLDER = { seconds: [4, 15], sound: true, takesRatioWithFrame: true, images: 9 }

interface Model {
	resolutions: string[]
	seconds: number[]
	sound: boolean
	takesRatioWithFrame: boolean
	/** The most reference pictures that the model accepts. */
	images: number
}

const MODELS: Record<string, Model | undefined> = {
	'doubao-seedance-2-5-260628': { ...NEWER, resolutions: [...SMALL, '1080p'], images: 30 },
	'doubao-seedance-2-5-flash-261115': { ...NEWER, resolutions: SMALL, images: 10 },
	'doubao-seedance-2-0-260128': { ...OLDER, resolutions: [...SMALL, '1080p', '4k'] },
	'doubao-seedance-2-0-fast-260128': { ...OLDER, resolutions: SMALL },
	'doubao-seedance-2-0-mini-260615': { ...OLDER, resolutions: SMALL },
	'doubao-seedance-1-0-pro-250528': {
		...{ resolutions: [...SMALL, '1080p'], seconds: [2, 12], sound: false, takesRatioWithFrame: true, images: 0 },
	},
}

/**
 * Unknown fields are refused. The defaults are written into the stored order, except for
 * `duration`: it stays undefined, and the two places that read it each fall back to 5, so they
 * have to change together.
 */
const Order = z.strictObject({
	model: z.string(),
	content: Content,
	resolution: z.string().default('720p'),
	ratio: z.enum(['16:9', '4:3', '1:1', '3:4', '9:16', '21:9', 'adaptive']).default('adaptive'),
	duration: z.int().optional(),
	generate_audio: z.boolean().optional(),
	watermark: z.boolean().optional(),
})
type Order = z.output<typeof Order>

function complaintAbout({ content, ...order }: Order, model: Model): string | undefined {
	const given = countRoles(content)
	const { resolution, ratio, duration = 5, generate_audio } = order
	// Both bounds are included: with `[4, 15]`, 4 and 15 pass, and 3 and 16 are refused.
	const [shortest = 0, longest = 0] = model.seconds
	if (!model.resolutions.includes(resolution)) return `resolution ${resolution} is not supported`
	if (duration < shortest || duration > longest) return `duration must be between ${shortest} and ${longest}`
	if (generate_audio !== undefined && !model.sound) return 'generate_audio is not supported'
	// `adaptive` is also the default, so for a model without sound an order that leaves out both
	// the ratio and the first image ends here.
	if (!model.sound && ratio === 'adaptive' && !given.first) return 'ratio adaptive needs an image'
	if (given.images > model.images) return `at most ${model.images} reference images`
	const isSoundAlone = given.audios > 0 && given.images + given.videos === 0
	if (isSoundAlone && !order.model.includes('2-5')) return 'audio cannot be the only reference'
	if (given.texts + given.first + given.references === 0) return 'content is empty'
	return complaintAboutRoles(given)
}

const SIDES: Record<string, [number, number] | undefined> = { '480p': [864, 496], '1080p': [1920, 1080] }

/** Volcengine Ark's films. They have to be fetched without the key. */
export function seedance({ apiKey, runningPolls = 0, video = FILM, retired = [] }: FilmVendorOptions): VendorApi {
	let polls = 0
	const tasks = new Map<string, Order>()
	return ({ method, path, headers, body }) => {
		// Stands before the key check because this route refuses requests that carry an
		// authorization header.
		if (path === '/film.mp4?signature=1') return headers.authorization ? { status: 400 } : { body: video }
		if (!path.startsWith(TASKS)) return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) {
			return refused(401, 'AuthenticationError', 'The API key in the request is missing or invalid.')
		}
		if (method === 'POST' && path === TASKS) {
			const { data, complaint } = checkBody(Order, body)
			// `checkBody` returns either the data or a complaint, so the complaint is set here.
			if (!data) return refused(400, 'InvalidParameter', complaint!)
			const model = retired.includes(data.model) ? undefined : MODELS[data.model]
			const unknown = `The model or endpoint ${data.model} does not exist or you do not have access to it.`
			if (!model) return refused(404, 'InvalidEndpointOrModel.NotFound', unknown)
			const other = complaintAbout(data, model)
			if (other) return refused(400, 'InvalidParameter', other)
			// Orders are never removed, so the size of the map gives a fresh id each time:
			// `cgt-2026-film0`, then `cgt-2026-film1`.
			const id = `cgt-2026-film${tasks.size}`
			tasks.set(id, data)
			return { body: { id } }
		}
		const id = path.slice(TASKS.length + 1)
		const order = tasks.get(id)
		if (method !== 'GET' || !order) return refused(404, 'NotFound', 'No such task')
		// The counter is shared by all tasks and compared before it grows. With `runningPolls` 2,
		// the first two polls answer `running` and the third goes on, whichever tasks they ask
		// about.
		if (polls++ < runningPolls) return { body: { id, status: 'running' } }
		const { resolution, ratio, duration = 5 } = order
		// The real vendor accepts the order too, and the task fails later.
		if (countRoles(order.content).first && ratio !== 'adaptive' && !MODELS[order.model]?.takesRatioWithFrame) {
			// A failed task is still a successful request: no status is set, so the server sends
			// 200.
			const error = { code: 'InvalidParameter.TaskTypeConstraint', message: 'ratio must be adaptive' }
			return { body: { id, status: 'failed', error } }
		}
		const [width, height] = SIDES[resolution] ?? [1280, 720]
		// For 5 seconds at 1280 by 720 this gives 921,600 * 24 * 5 / 1024 = 108,000 tokens.
		const usage = { completion_tokens: (width * height * 24 * duration) / 1024 }
		// The host of the request leads back to this server and its port. The path and query have
		// to equal those that the film route compares.
		const content = { video_url: `http://${headers.host}/film.mp4?signature=1` }
		return { body: { id, status: 'succeeded', content, resolution, ratio, duration, usage } }
	}
}
