/*
 * Plays a vendor's film API for tests, in a newer and an older form that share one key and one
 * poll counter. A client orders a film, then asks for its state until it is done. The newer API
 * then gives the link at once, while the older one gives a file id that takes one more request to
 * turn into a link. The film itself comes from a route of its own.
 */
import * as z from 'zod'
import { Content, complaintAboutRoles, countRoles, FILM, type FilmVendorOptions, PictureUrl } from './filmOrders'
import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'
import { checkBody } from './textVendor'

/** The newer API refuses requests with a fitting HTTP status. */
export const minimaxError = (http_code: number, type: string, message: string): VendorAnswer => ({
	status: http_code,
	body: { type: 'error', error: { type, message, http_code: String(http_code) }, request_id: 'r1' },
})

const H3 = z.strictObject({
	model: z.string(),
	content: Content,
	resolution: z.enum(['768P', '2K']),
	ratio: z.enum(['21:9', '16:9', '4:3', '1:1', '3:4', '9:16']).optional(),
	duration: z.int().min(4).max(15),
})

/**
 * Exactly one text is required, and exactly one of a first frame and a ratio. The numbers of
 * references are checked next, so 10 images are refused, and complaintAboutRoles is asked last,
 * when none of these rules is broken.
 */
function complaintAboutH3({ content, ratio }: z.output<typeof H3>): string | undefined {
	const given = countRoles(content)
	const { texts, first, images, videos, audios } = given
	if (texts !== 1) return 'text content is required'
	if (first && ratio) return 'ratio is not supported with first_frame'
	if (!first && !ratio) return 'ratio is required'
	if (images > 9 || videos > 3 || audios > 3) return 'too many references'
	return audios && images + videos === 0 ? 'audio cannot be used alone' : complaintAboutRoles(given)
}

/**
 * A film of 10 seconds passes at 768P but fails at 1080P, which allows just 6.
 */
const HAILUO_SECONDS: Record<string, number[]> = { '512P': [6, 10], '768P': [6, 10], '1080P': [6] }
const Hailuo = z
	.strictObject({
		model: z.string(),
		prompt: z.string().max(2000),
		prompt_optimizer: z.boolean().optional(),
		duration: z.int(),
		resolution: z.enum(['512P', '768P', '1080P']),
		first_frame_image: PictureUrl.optional(),
		last_frame_image: PictureUrl.optional(),
	})
	.refine(({ duration, resolution }) => HAILUO_SECONDS[resolution]?.includes(duration), 'duration')
	.refine(({ resolution, ...frames }) => {
		// At 512P a first frame is required and a last frame is refused. The other resolutions
		// skip this rule.
		return resolution !== '512P' || (frames.first_frame_image && !frames.last_frame_image)
	}, 'resolution')
	.refine((order) => order.first_frame_image || !order.last_frame_image, 'last_frame_image needs first_frame_image')
	.refine(({ prompt, first_frame_image }) => prompt || first_frame_image, 'prompt is empty')

/** The older API refuses requests with status 200 and a code in the answer. */
const refused = (status_code: number, status_msg: string) => ({
	body: { task_id: '', base_resp: { status_code, status_msg } },
})
const accepted = (answer: object) => ({ body: { ...answer, base_resp: { status_code: 0, status_msg: 'success' } } })

/**
 * MiniMax's films. H3 has a newer API under `/v2`. The older one stores films as files, which are fetched without the
 * key.
 */
export function minimaxVideo(options: FilmVendorOptions): VendorApi {
	const { apiKey, runningPolls = 0, video = FILM, retired = [] } = options
	// Both APIs count on this one variable. With runningPolls = 2 the first two queries report a
	// running film and the third a finished one; with 0 the first one does already.
	let polls = 0
	const isRunning = () => polls++ < runningPolls

	const orderH3 = ({ body }: VendorRequest) => {
		if (body?.model !== 'MiniMax-H3' || retired.includes(body.model))
			return minimaxError(400, 'bad_request_error', `invalid params, unknown model '${body?.model}' (2013)`)
		const { data, complaint } = checkBody(H3, body)
		// The rules across fields run just when the schema has no complaint, which is what makes
		// `data!` hold.
		const other = complaint ?? complaintAboutH3(data!)
		if (other) return minimaxError(400, 'bad_request_error', `invalid params, ${other} (2013)`)
		return { body: { task_id: '406916112212032' } }
	}
	const orderHailuo = ({ body }: VendorRequest) => {
		if (body?.model !== 'MiniMax-Hailuo-02' || retired.includes(body.model))
			return refused(2013, `invalid params, model ${body?.model} does not exist`)
		const { complaint } = checkBody(Hailuo, body)
		return complaint ? refused(2013, `invalid params, ${complaint}`) : accepted({ task_id: '106916112212032' })
	}

	return (request) => {
		const { method, path, headers } = request
		const url = `http://${headers.host}/film.mp4`
		if (path === '/film.mp4') return headers.authorization ? { status: 400 } : { body: video }
		// The keys include the query string, so a query for another task id finds nothing and
		// gives undefined. The values are functions because isRunning counts its calls: building
		// the table or refusing a wrong key must not use up a poll.
		const answers: Record<string, () => VendorAnswer> = {
			'POST /v2/video_generation': () => orderH3(request),
			'GET /v2/query/video_generation/406916112212032': () => ({
				body: { task: isRunning() ? { status: 'running' } : { status: 'succeeded', content: { url } } },
			}),
			'POST /v1/video_generation': () => orderHailuo(request),
			'GET /v1/query/video_generation?task_id=106916112212032': () =>
				accepted(isRunning() ? { status: 'Processing' } : { status: 'Success', file_id: '205258526306433' }),
			'GET /v1/files/retrieve?file_id=205258526306433': () =>
				accepted({ file: { file_id: 205258526306433, download_url: url } }),
		}
		const answer = answers[`${method} ${path}`]
		if (!answer) return undefined
		if (headers.authorization === `Bearer ${apiKey}`) return answer()
		const message = 'login fail: invalid api key'
		return path.startsWith('/v2') ? minimaxError(401, 'authorized_error', `${message} (1004)`) : refused(1004, message)
	}
}
