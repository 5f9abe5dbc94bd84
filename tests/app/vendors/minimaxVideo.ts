import type { VideoVendorOptions } from './geminiFilms'
import type { VendorApi, VendorRequest } from './startVendor'

/** It refuses with status 200 and a code in the answer. */
const refused = (status_code: number, status_msg: string) => ({
	body: { task_id: '', base_resp: { status_code, status_msg } },
})
const accepted = (answer: object) => ({ body: { ...answer, base_resp: { status_code: 0, status_msg: 'success' } } })

/** MiniMax's films: made by a task, kept as a file, fetched without the key. */
export function minimaxVideo({
	apiKey,
	runningPolls = 0,
	video = new Uint8Array([0, 1, 2]),
}: VideoVendorOptions): VendorApi {
	let polls = 0
	return (request) => {
		const { method, path, headers } = request
		if (path === '/film.mp4') return headers.authorization ? { status: 400 } : { body: video }
		const answers: Record<string, () => ReturnType<VendorApi>> = {
			'POST /v1/video_generation': () => {
				const complaint = complaintAbout(request)
				return complaint ? refused(2013, `invalid params, ${complaint}`) : accepted({ task_id: '106916112212032' })
			},
			'GET /v1/query/video_generation?task_id=106916112212032': () =>
				accepted(polls++ < runningPolls ? { status: 'Processing' } : { status: 'Success', file_id: '205258526306433' }),
			'GET /v1/files/retrieve?file_id=205258526306433': () =>
				accepted({ file: { file_id: 205258526306433, download_url: `http://${headers.host}/film.mp4` } }),
		}
		const answer = answers[`${method} ${path}`]
		if (!answer) return undefined
		return headers.authorization === `Bearer ${apiKey}` ? answer() : refused(1004, 'login fail: invalid api key')
	}
}

const MODELS = ['MiniMax-Hailuo-02', 'video-01']
const KNOWN_MEMBERS = ['model', 'prompt', 'prompt_optimizer', 'first_frame_image', 'last_frame_image']

function complaintAbout({ body }: VendorRequest): string | undefined {
	if (!MODELS.includes(body.model)) return `model ${body.model} does not exist`
	const unknown = Object.keys(body).find((name) => !KNOWN_MEMBERS.includes(name))
	if (unknown) return `unexpected ${unknown}`
	const frames: string[] = [body.first_frame_image, body.last_frame_image].filter(Boolean)
	if (!frames.every((frame) => /^(https?:\/\/|data:image\/(jpeg|png);base64,)/.test(frame))) return 'unreadable frame'
	return body.prompt || frames.length > 0 ? undefined : 'prompt is empty'
}
