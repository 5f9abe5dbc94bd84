import type { VideoVendorOptions } from './geminiFilms'
import type { VendorApi, VendorRequest } from './startVendor'

const TASKS = '/api/v3/contents/generations/tasks'
const refused = (status: number, code: string, message: string) => ({ status, body: { error: { code, message } } })

/** Seedance behind "/api/v3". Its films are fetched without the key. */
export function seedance({
	apiKey,
	runningPolls = 0,
	video = new Uint8Array([0, 1, 2]),
}: VideoVendorOptions): VendorApi {
	let polls = 0
	return (request) => {
		const { method, path, headers } = request
		if (path === '/film.mp4?signature=1') return headers.authorization ? { status: 400 } : { body: video }
		if (!path.startsWith(TASKS)) return undefined
		if (headers.authorization !== `Bearer ${apiKey}`) {
			return refused(401, 'AuthenticationError', 'The API key in the request is missing or invalid.')
		}
		if (method === 'POST' && path === TASKS) {
			const complaint = complaintAbout(request)
			return complaint ? refused(400, 'InvalidParameter', complaint) : { body: { id: 'cgt-2026-film' } }
		}
		if (method !== 'GET' || path !== `${TASKS}/cgt-2026-film`) return refused(404, 'NotFound', 'No such task')
		if (polls++ < runningPolls) return { body: { id: 'cgt-2026-film', status: 'running' } }
		const content = { video_url: `http://${headers.host}/film.mp4?signature=1` }
		return { body: { id: 'cgt-2026-film', status: 'succeeded', content } }
	}
}

/** Which roles a request may hold together. */
const ROLES = [/^$/, /^first_frame( last_frame)?$/, /^(reference_(image|video|audio) ?)+$/]

function complaintAbout({ body }: VendorRequest): string | undefined {
	const [text, ...media] = body.content ?? []
	if (text?.type !== 'text' || !/--dur \d/.test(text.text)) return 'the prompt comes first, with its settings'
	if (!media.every((item: Record<string, { url?: string }>) => item[String(item.type)]?.url)) return 'media without url'
	const roles = media.map(({ role = '' }) => role).join(' ')
	if (!ROLES.some((pattern) => pattern.test(roles))) return `the roles "${roles}" do not go together`
	return 'generate_audio' in body && typeof body.generate_audio !== 'boolean' ? 'generate_audio' : undefined
}
