/*
 * Plays a film vendor's API for tests. The end of an order's path picks an entry from a table, and
 * the body is checked against a schema built from that entry and the chosen model. Each accepted
 * order gets the same task id, and a counter kept per instance decides how many polls find the
 * film still running. The finished task then names a film path on the same host, which refuses
 * requests that carry an authorization header.
 */
import * as z from 'zod'
import { FILM, type FilmVendorOptions, PictureUrl } from './filmOrders'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

interface Address {
	models: string[]
	/** The fewest and the most pictures that the task accepts. */
	pictures: [number, number]
	/**
	 * The aspect ratios that can be chosen. There are none for orders with a frame, because the film gets the frame's.
	 */
	ratios: string[]
	/**
	 * The most characters that the prompt may have.
	 */
	letters: number
}

const FRAMED = { ratios: [], letters: 5000 }
const SQUARE_AND_WIDE = ['16:9', '9:16', '1:1']

const ADDRESSES: Record<string, Address | undefined> = {
	text2video: {
		...{ models: ['viduq3-pro', 'viduq3-turbo'], pictures: [0, 0] },
		...{ ratios: [...SQUARE_AND_WIDE, '4:3', '3:4'], letters: 5000 },
	},
	img2video: {
		...{ models: ['viduq3-pro', 'viduq3-turbo', 'viduq3-pro-fast', 'viduq4-preview'], pictures: [1, 1] },
		...FRAMED,
	},
	'start-end2video': { models: ['viduq3-pro', 'viduq3-turbo'], pictures: [2, 2], ...FRAMED },
	reference2video: {
		...{ models: ['viduq3', 'viduq3-turbo', 'viduq3-mix', 'viduq4-preview'], pictures: [1, 7] },
		...{ ratios: SQUARE_AND_WIDE, letters: 2000 },
	},
}

/**
 * Unknown fields are refused, and a spread of `false` adds none. So a framed order with
 * `aspect_ratio` fails, and so does a text2video order with `images`. Where pictures are taken,
 * the field is required. For viduq4-preview the limit of 7 rises to 15, but a limit of 1 stays.
 */
function orderOf(model: string, { pictures: [fewest, most], ratios, letters }: Address) {
	const isFinest = model === 'viduq4-preview'
	// The pattern has no end anchor, so viduq3-pro-fast may also last 1 second, while viduq3,
	// viduq3-mix and viduq4-preview begin at 3.
	const shortest = /^viduq3-(pro|turbo)/.test(model) ? 1 : 3
	return z.strictObject({
		model: z.string(),
		prompt: z.string().max(letters),
		duration: z.int().min(shortest).max(16).optional(),
		resolution: z.enum(['540p', '720p', '1080p', ...(isFinest ? ['2K', '4K'] : [])]).optional(),
		audio: z.boolean().optional(),
		seed: z.int().optional(),
		...(ratios.length > 0 && { aspect_ratio: z.enum(ratios).optional() }),
		...(most > 0 && {
			images: z
				.array(PictureUrl)
				.min(fewest)
				.max(isFinest && most > 1 ? 15 : most),
		}),
	})
}

const refused = (status: number, reason: string, message: string) => ({
	status,
	body: { code: status, reason, message, metadata: {} },
})

/** Real ids are too large for JavaScript's numbers, too. */
const TASK_ID = '912345678901234567'

/** Vidu's films. They have to be fetched without the key. */
export function viduFilms({ apiKey, runningPolls = 0, video = FILM, retired = [] }: FilmVendorOptions): VendorApi {
	let polls = 0
	return ({ method, path, headers, body }) => {
		if (path === '/film.mp4') return headers.authorization ? { status: 400 } : { body: video }
		if (!path.startsWith('/ent/v2/')) return undefined
		if (headers.authorization !== `Token ${apiKey}`) return refused(401, 'Unauthorized', 'invalid api key')
		const address = method === 'POST' ? ADDRESSES[path.slice('/ent/v2/'.length)] : undefined
		if (address) {
			// A missing model becomes the text "undefined", which no address lists, so it is
			// refused like an unknown one.
			const model = String(body?.model)
			if (!address.models.includes(model) || retired.includes(model))
				return refused(400, 'ModelUnavailable', `model ${model} is not available`)
			const { complaint } = checkBody(orderOf(model, address), body)
			if (complaint !== undefined) return refused(400, 'FieldInvalid', complaint)
			// The JSON is written by hand because the id is a bare number above 2^53.
			// `JSON.stringify` could only write a rounded one. A client that parses it as a
			// JavaScript number asks for other digits later and gets the 404 below.
			return { body: Buffer.from(`{"task_id": ${TASK_ID}, "state": "created"}`) }
		}
		if (path !== `/ent/v2/tasks/${TASK_ID}/creations`) return refused(404, 'NotFound', 'task not found')
		// With `runningPolls` at 2, the first two polls see 0 and 1 and find the task running, and
		// the third finds it done.
		const isRunning = polls++ < runningPolls
		const creations = isRunning ? [] : [{ id: 'c1', url: `http://${headers.host}/film.mp4` }]
		return { body: { id: TASK_ID, state: isRunning ? 'processing' : 'success', err_code: '', creations } }
	}
}
