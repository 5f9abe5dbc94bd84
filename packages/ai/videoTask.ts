import { reason, withDetail } from '#shared'
import type { AsyncMediaAdapter, PollResult, VideoRequest } from './contract'
import { classifyHttpStatus, downloadResult, failedAnswer, PassingError, readJson, send } from './http'

export const VIDEO_MIME = 'video/mp4'

const PHRASES = {
	busy: 'upstream busy',
	pollFailed: 'poll failed',
	queryFailed: 'result query failed',
	downloadFailed: 'video download failed',
}

/** What sets one vendor's video tasks apart; the way to their result is the same everywhere. */
export interface VideoVendor<Answer extends object> {
	/** As messages name it. */
	name: string
	headers: Headers
	/** Gives the vendor's task id. */
	submit(request: VideoRequest): Promise<string>
	statusUrl(vendorTaskId: string): string
	readStatus(answer: Partial<Answer>): PollResult
	/** Throws when a finished task has none. */
	videoUrl(answer: Partial<Answer>): string
	/** The key goes along with the download: the result lies behind the vendor's own API. */
	downloadNeedsKey?: boolean
	phrases?: Partial<typeof PHRASES>
	/** A result query without an answer fails with the request's own error. */
	bareNetworkErrors?: boolean
}

export function videoTaskAdapter<Answer extends object>(vendor: VideoVendor<Answer>): AsyncMediaAdapter<VideoRequest> {
	const { name, headers } = vendor
	const phrases = { ...PHRASES, ...vendor.phrases }
	const failure = (phrase: keyof typeof PHRASES, status: number) => `${name} ${phrases[phrase]} (HTTP ${status})`

	return {
		submit: async (request) => ({ vendorTaskId: await vendor.submit(request) }),

		poll: async (vendorTaskId) => {
			const response = await query(vendor.statusUrl(vendorTaskId), headers).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			const { ok, status } = response
			if (ok) return await readJson<Answer>(response).then(vendor.readStatus, networkTrouble)
			const kind = classifyHttpStatus(status)
			if (kind === 'transient') return { status: 'transient_error', message: failure('busy', status) }
			const body = (await response.text().catch(() => '')).slice(0, 200)
			const task = kind === 'auth' || /api.?key/i.test(body) ? 'unseen' : 'lost'
			return { status: 'failed', message: failure('pollFailed', status) + (body && `: ${body}`), task }
		},

		fetchResult: async (vendorTaskId) => {
			const url = vendor.statusUrl(vendorTaskId)
			const response = await query(url, headers).catch((error: unknown) => {
				if (vendor.bareNetworkErrors) throw error
				throw new PassingError(`${name} ${phrases.queryFailed} (network)${reasonOf(error)}`, { cause: error })
			})
			if (!response.ok) throw failedAnswer(response.status, failure('queryFailed', response.status))
			const { bytes } = await downloadResult(
				vendor.videoUrl(await readJson<Answer>(response)),
				(status) => failure('downloadFailed', status),
				vendor.downloadNeedsKey ? { url, headers } : undefined,
			)
			return { bytes, mimeType: VIDEO_MIME }
		},
	}
}

const QUERY_TIMEOUT_MS = 60_000

/** Asks after a task: vendors know at once. */
export const query = (url: string, headers: Headers): Promise<Response> =>
	send(url, { headers, signal: AbortSignal.timeout(QUERY_TIMEOUT_MS) })

/** A request without an answer says nothing about the task: it is asked after again. */
export const networkTrouble = (error: unknown): PollResult => ({
	status: 'transient_error',
	message: withDetail(reason('networkTrouble'), error instanceof Error ? error.message : undefined),
})

export const reasonOf = (error: unknown): string => (error instanceof Error ? `: ${error.message}` : '')
