/*
 * Plays Gemini's API for films, where an order creates an interaction that is polled until it is
 * completed and then yields the film or its address. All requests to one vendor share a list of
 * films, and the position in that list is the number in the ids and the download paths. Orders
 * must therefore come before polls, and entries must not be removed or moved.
 */
import * as z from 'zod'
import { geminiRefusal, unknownModel, WRONG_KEY } from './geminiContent'
import type { VendorApi } from './startVendor'
import { checkBody } from './textVendor'

const Words = z.strictObject({ type: z.literal('text'), text: z.string().min(1) })
const Picture = z.strictObject({
	type: z.literal('image'),
	mime_type: z.enum(['image/png', 'image/jpeg', 'image/webp']),
	data: z.base64().min(1),
})

const FilmOrder = z.strictObject({
	model: z.string(),
	background: z.literal(true),
	input: z.union([z.string().min(1), z.array(z.union([Picture, Words])).min(1)]),
	response_format: z.strictObject({
		type: z.literal('video'),
		aspect_ratio: z.enum(['16:9', '9:16']).optional(),
		resolution: z.enum(['360p', '720p', '1080p', '4k']).optional(),
		duration: z
			.string()
			.regex(/^([3-9]|1[0-5])s$/)
			.optional(),
		delivery: z.enum(['uri', 'inline']).optional(),
	}),
	generation_config: z
		.strictObject({
			video_config: z.strictObject({ task: z.enum(['text_to_video', 'image_to_video', 'reference_to_video']) }),
		})
		.optional(),
})

/** The fewest and the most pictures that each task accepts. */
const PICTURES = { text_to_video: [0, 0], image_to_video: [1, 2], reference_to_video: [1, 6] } as const

/**
 * Checks what the schema can't express, namely how the task, the pictures, the text and the
 * duration fit together.
 */
function complaintOf({ input, response_format, generation_config }: z.output<typeof FilmOrder>): string | undefined {
	const parts = typeof input === 'string' ? [] : input
	const count = parts.filter(({ type }) => type === 'image').length
	const task = generation_config?.video_config.task
	// Without a task the number of pictures isn't checked. With one, both limits are included:
	// image_to_video takes 1 or 2 pictures and refuses 0 or 3.
	if (task && !(PICTURES[task][0] <= count && count <= PICTURES[task][1]))
		return `${task} does not take ${count} images.`
	if (task !== 'image_to_video' || count < 2) return undefined
	// With two pictures, one text part has to mention the first image and then the second, on the
	// same line, as the dot doesn't match line breaks.
	if (!parts.some((part) => part.type === 'text' && /first image.*second/.test(part.text)))
		return 'Which image is last?'
	// Reached only with two pictures. “12s” is parsed as 12 and refused, though the schema allows
	// up to 15s, and a missing duration counts as 10 and passes.
	return Number.parseInt(response_format.duration ?? '10', 10) > 10 ? 'The duration is at most 10s.' : undefined
}

export interface VideoVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How many polls are answered with “still running”. */
	runningPolls?: number
	/**
	 * The bytes of each film, sent as the download or, with sendsFilm, in base64 within the
	 * completed answer.
	 */
	video?: Uint8Array
}

interface FilmOptions extends VideoVendorOptions {
	/** Whether the answers contain the film itself instead of its address. The real vendor may do either. */
	sendsFilm?: boolean
}

/**
 * Multiplied by the seconds ordered to give the usage: 10 seconds at 720p are 5792 × 10 = 57920
 * tokens.
 */
const TOKENS_A_SECOND = { '360p': 1917, '720p': 5792, '1080p': 8667, '4k': 17_417 }

/** Gemini's films. Downloading them needs the key, and fails for a moment after the film is finished. */
export function geminiFilms({
	apiKey,
	runningPolls = 0,
	video = new Uint8Array([0, 1, 2]),
	sendsFilm = false,
}: FilmOptions): VendorApi {
	const films: { polls: number; tokens: number; isStored: boolean }[] = []

	return ({ method, path, headers, body }) => {
		// The query is part of the match, so a download without alt=media isn't answered by this
		// vendor.
		const [, file] = /^\/v1beta\/files\/film(\d+):download\?alt=media$/.exec(path) ?? []
		const [, id] = /^\/v1beta\/interactions\/v1_film(\d+)$/.exec(path) ?? []
		const isOrder = method === 'POST' && path === '/v1beta/interactions'
		// The numbers are still texts here, so “0” of the first film is truthy and gets through.
		if (!file && !id && !isOrder) return undefined
		if (headers['x-goog-api-key'] !== apiKey) return WRONG_KEY

		if (isOrder) {
			const refused = (message: string) => geminiRefusal(400, 'INVALID_ARGUMENT', message)
			if (headers['api-revision'] !== '2026-05-20') return refused('This revision has another shape.')
			const { data, complaint = data && complaintOf(data) } = checkBody(FilmOrder, body)
			if (!data || complaint) return refused(complaint ?? '')
			if (data.model !== 'gemini-omni-1.2-flash') return unknownModel(data.model)
			// An order may leave both out, and the usage is then computed from these defaults.
			const { resolution = '720p', duration = '10s' } = data.response_format
			films.push({ polls: 0, tokens: TOKENS_A_SECOND[resolution] * Number.parseInt(duration, 10), isStored: false })
			return { body: { id: `v1_film${films.length - 1}`, status: 'in_progress' } }
		}

		const film = films[Number(file ?? id)]
		if (!film || method !== 'GET') return geminiRefusal(404, 'NOT_FOUND', 'Requested entity was not found.')
		if (file) {
			// The first download of a film fails and sets the mark, and later ones succeed. An app
			// that doesn't try again never gets the film.
			if (film.isStored) return { headers: { 'content-type': 'video/mp4' }, body: video }
			film.isStored = true
			return geminiRefusal(404, 'NOT_FOUND', 'The file is not in an ACTIVE state.')
		}
		// Each film has its own count. With runningPolls at 1, the first poll finds 0 and is
		// answered as in progress, and the second completes.
		if (film.polls++ < runningPolls) return { body: { id: `v1_film${id}`, status: 'in_progress' } }
		// The address lacks the alt=media that the download path demands, so the app has to add
		// it.
		const uri = `http://${headers.host}/v1beta/files/film${id}:download`
		const content = sendsFilm ? { data: Buffer.from(video).toString('base64') } : { uri }
		return {
			body: {
				id: `v1_film${id}`,
				status: 'completed',
				steps: [
					{ type: 'thought', summary: [{ type: 'text', text: 'Rain, then.' }] },
					{ type: 'model_output', content: [{ type: 'video', mime_type: 'video/mp4', ...content }] },
				],
				usage: { output_tokens_by_modality: [{ modality: 'video', tokens: film.tokens }] },
			},
		}
	}
}
