/*
 * Plays a film API with three routes: one starts an operation, one polls it, and one serves the
 * film. A start is checked by `complaintAbout` and enters the operation's name in a map, which the
 * polls then count up. The last poll's answer holds the link to the film.
 */
import type { VendorApi, VendorRequest } from './startVendor'

export interface VideoVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How often it says that a film is still being made. */
	runningPolls?: number
	video?: Uint8Array
}

const refused = (status: number, message: string) => ({ status, body: { error: { code: status, message } } })

/** Veo behind "/v1beta". It names operations by their model, and keeps films behind the key. */
export function veo({ apiKey, runningPolls = 0, video = new Uint8Array([0, 1, 2]) }: VideoVendorOptions): VendorApi {
	const pollsOf = new Map<string, number>()

	return (request) => {
		const { method, path, headers } = request
		const [, model] = /^\/v1beta\/models\/(veo-[^/]+):predictLongRunning$/.exec(path) ?? []
		// The captured name includes `models/`, as the keys of `pollsOf` do, so it can be looked
		// up directly.
		const [, operation] = /^\/v1beta\/(models\/veo-[^/]+\/operations\/\w+)$/.exec(path) ?? []
		const isFile = path === '/v1beta/files/film:download?alt=media'
		// Comes before the key check, so that requests for other parts of the API are passed on
		// and not refused.
		if (!model && !operation && !isFile) return undefined
		if (headers['x-goog-api-key'] !== apiKey) return refused(400, 'API key not valid. Please pass a valid API key.')

		if (model && method === 'POST') {
			const complaint = complaintAbout(request)
			if (complaint) return refused(400, complaint)
			const name = `models/${model}/operations/film${pollsOf.size}`
			pollsOf.set(name, 0)
			return { body: { name } }
		}
		if (method !== 'GET') return undefined
		if (isFile) return { headers: { 'content-type': 'video/mp4' }, body: video }

		const polls = pollsOf.get(operation ?? '')
		if (polls === undefined) return refused(404, `Operation ${operation} not found`)
		pollsOf.set(operation!, polls + 1)
		// Each operation has its own count, taken before it grows. With `runningPolls` 1, the
		// first poll answers without `done` and the second delivers the film.
		if (polls < runningPolls) return { body: { name: operation } }
		const uri = `http://${headers.host}/v1beta/files/film:download?alt=media`
		const response = { generateVideoResponse: { generatedSamples: [{ video: { uri } }] } }
		return { body: { name: operation, done: true, response } }
	}
}

/**
 * The comparison is strict: a duration has to be the text `'8'`, and the number 8 is refused,
 * while `numberOfVideos` has to be a number.
 */
const KNOWN_VALUES: Record<string, unknown[]> = {
	aspectRatio: ['16:9', '9:16'],
	resolution: ['720p', '1080p', '4k'],
	durationSeconds: ['4', '6', '8'],
	numberOfVideos: [1],
}

function complaintAbout({ body }: VendorRequest): string | undefined {
	const [instance, ...others] = body.instances ?? []
	if (!instance?.prompt || others.length > 0) return 'One instance with a prompt is needed'
	const images = [instance.image, instance.lastFrame].filter(Boolean)
	if (images.some(({ inlineData }) => !inlineData?.data || !/^image\//.test(inlineData.mimeType))) {
		return 'An image is not readable'
	}
	// `personGeneration` is taken out because its allowed value depends on the images. Any other
	// parameter that isn't in the table is refused.
	const { personGeneration, ...parameters } = body.parameters
	for (const [name, value] of Object.entries(parameters)) {
		if (!KNOWN_VALUES[name]?.includes(value)) return `${value} for ${name} is currently not supported.`
	}
	// The defaults count too: `1080p` without a duration passes, and with `'6'` it is refused.
	const { resolution = '720p', durationSeconds = '8' } = parameters
	if (resolution !== '720p' && durationSeconds !== '8') return `${resolution} takes a duration of 8 seconds`
	// With an image only `allow_adult` passes, and without one only `allow_all`. Leaving it out is
	// refused in both cases.
	if (personGeneration !== (images.length > 0 ? 'allow_adult' : 'allow_all')) {
		return `${personGeneration} for personGeneration is currently not supported.`
	}
	return undefined
}
