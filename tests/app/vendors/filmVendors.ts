/*
 * Plays a vendor whose films all belong to one fixed task. A description of the vendor's paths,
 * schemas and answers goes in first, then the options of a test, and the result handles one
 * request at a time. An accepted order is answered with a fixed record, polls of the task path
 * turn from running to done, and the done answer carries the address of the film on the same host.
 */
import * as z from 'zod'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'
import type { VideoVendorOptions } from './veo'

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
		// Counts the polls since the vendor was created, and no order resets it. With runningPolls
		// at 2, the polls that find 0 and 1 are answered as running and the third as done.
		let polls = 0
		return (request) => {
			const { method, path, headers, body } = request
			// Comes before the key check, because here a request that carries a key is the one
			// refused.
			if (path === '/film.mp4') return headers.authorization ? { status: 400 } : { body: video }
			const schemaFor = method === 'POST' ? orders[path] : undefined
			if (!schemaFor && path !== taskPath) return undefined
			if (headers.authorization !== `${keyScheme} ${apiKey}`) return refuse(401, 'invalid api key')
			if (!schemaFor) return { body: polls++ < runningPolls ? running : done(`http://${headers.host}/film.mp4`) }
			// The vendor's own complaint wins, and the schema is tried only without one.
			const complaint = complaintAbout?.(request) ?? checkBody(schemaFor(body), body).complaint
			return complaint === undefined ? { body: taken } : refuse(400, complaint)
		}
	}

/**
 * Built anew for each body, since audio is allowed only for models that start with viduq3. For
 * others z.never().optional() accepts nothing but its absence.
 */
const viduOrder = (pictures: z.ZodRawShape) => (body: VendorRequest['body']) =>
	z.strictObject({
		model: z.string().regex(/^viduq\d/),
		prompt: Prompt,
		duration: z.int().min(1).max(16).optional(),
		aspect_ratio: z.enum(['16:9', '9:16', '1:1', '4:3', '3:4']).optional(),
		resolution: z.enum(['540p', '720p', '1080p']).optional(),
		audio: body.model.startsWith('viduq3') ? z.boolean().optional() : z.never().optional(),
		...pictures,
	})
const Subject = z.strictObject({ name: z.string().min(1), images: z.array(Picture).min(1).max(7) })

export const viduFilms = filmApi({
	keyScheme: 'Token',
	orders: {
		'/ent/v2/text2video': viduOrder({}),
		'/ent/v2/img2video': viduOrder({ images: z.array(Picture).length(1) }),
		'/ent/v2/reference2video': viduOrder({ subjects: z.array(Subject).min(1) }),
	},
	taskPath: '/ent/v2/tasks/film-1/creations',
	taken: { task_id: 'film-1', state: 'created' },
	running: { id: 'film-1', state: 'processing', err_code: '', creations: [] },
	done: (url) => ({ id: 'film-1', state: 'success', err_code: '', creations: [{ id: 'c1', url }] }),
	refuse: (status, message) => ({ status, body: { code: status, reason: 'FieldInvalid', message } }),
})
