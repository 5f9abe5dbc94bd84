import type { AsyncMediaAdapter, PollResult, VideoRequest } from './contract'
import { classifyHttpStatus, downloadResult, readJson, send } from './http'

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

	const queryResult = (url: string) =>
		send(url, { headers }).catch((error: unknown) => {
			if (vendor.bareNetworkErrors) throw error
			throw new Error(`${name} ${phrases.queryFailed} (network)${reasonOf(error)}`, { cause: error })
		})

	return {
		submit: async (request) => ({ vendorTaskId: await vendor.submit(request) }),

		poll: async (vendorTaskId) => {
			const response = await send(vendor.statusUrl(vendorTaskId), { headers }).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			if (response.ok) return vendor.readStatus(await readJson<Answer>(response))
			if (classifyHttpStatus(response.status) === 'transient') {
				return { status: 'transient_error', message: failure('busy', response.status) }
			}
			const body = (await response.text().catch(() => '')).slice(0, 200)
			return { status: 'failed', message: failure('pollFailed', response.status) + (body && `: ${body}`) }
		},

		fetchResult: async (vendorTaskId) => {
			const response = await queryResult(vendor.statusUrl(vendorTaskId))
			if (!response.ok) throw new Error(failure('queryFailed', response.status))
			const url = vendor.videoUrl(await readJson<Answer>(response))
			const downloadFailure = (status: number) => failure('downloadFailed', status)
			const { bytes } = await downloadResult(url, downloadFailure, vendor.downloadNeedsKey ? { headers } : undefined)
			return { bytes, mimeType: VIDEO_MIME }
		},
	}
}

/** A request without an answer says nothing about the task: it is asked after again. */
export const networkTrouble = (error: unknown): PollResult => ({
	status: 'transient_error',
	message: `Network error${reasonOf(error)}`,
})

export const reasonOf = (error: unknown): string => (error instanceof Error ? `: ${error.message}` : '')
