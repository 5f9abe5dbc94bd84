import { type Api, type ApiName, Failure, reason, reasonText, sentenceOf, type Why, whyOf, withDetail } from '#shared'
import type { AsyncMediaAdapter, PollResult, VideoRequest } from './contract'
import {
	assertNoPageIn,
	classifyHttpStatus,
	describeNetworkFailure,
	downloadResult,
	failedAnswer,
	type OwnApi,
	parsedIfJson,
	readJson,
	refusalIn,
	send,
	sendOrder,
	TemporaryError,
} from './http'
import { VendorRefusal } from './refusals'

export const VIDEO_MIME = 'video/mp4'

/** The default sentences for answers that are not OK. */
const REASONS = { busy: 'busy', pollFailed: 'pollFailed', queryFailed: 'queryFailed' } as const

/** What `videoTaskAdapter` has to know about a vendor's API for films. */
export interface VideoVendor<Answer extends object> {
	api: ApiName
	headers: Headers
	/** Gives the vendor's task id. */
	submit(request: VideoRequest): Promise<string>
	statusUrl(vendorTaskId: string): string
	readStatus(answer: Partial<Answer>): PollResult
	/** The film's address. Throws if a finished task has none. */
	videoUrl(answer: Partial<Answer>): string
	/** What the film costs, computed from the usage in the answer. */
	costUsd?(answer: Partial<Answer>): number | undefined
	/**
	 * The film lies behind the vendor's own API, so its download needs the key. The film may appear there a little after
	 * the task has succeeded.
	 */
	downloadNeedsKey?: boolean
	reasons?: {
		busy?: 'upstreamError'
		pollFailed?: 'pollingFailed'
		queryFailed?: 'resultPollFailed'
		/** The sentence for a refused key. If `undefined`, that of `pollFailed` is used. */
		unseen?: 'keyRejected'
	}
	/** The name in the error for a failed download. If `undefined`, it is the API's name with "video". */
	resultName?: Api
	/** If the query for the result gets no answer, the original error is thrown as it is. */
	bareNetworkErrors?: boolean
	/** The film's data, if the answer contains it. */
	filmIn?(answer: Partial<Answer>): Uint8Array | undefined
}

export function videoTaskAdapter<Answer extends object>(vendor: VideoVendor<Answer>): AsyncMediaAdapter<VideoRequest> {
	const { api, headers } = vendor
	const reasons = { ...REASONS, unseen: vendor.reasons?.pollFailed ?? REASONS.pollFailed, ...vendor.reasons }
	const { resultName = `${api} video` } = vendor

	return {
		submit: async (request) => ({ vendorTaskId: await vendor.submit(request) }),

		poll: async (vendorTaskId): Promise<PollResult> => {
			const response = await query(vendor.statusUrl(vendorTaskId), headers).catch(networkTrouble)
			if (!(response instanceof Response)) return response
			const { ok, status } = response
			if (ok) return await readJson<Answer>(response).then(vendor.readStatus, networkTrouble)
			const kind = classifyHttpStatus(status)
			// The task was polled too often. That doesn't mean that the film has failed.
			if (status === 429) return { status: 'running' }
			if (kind === 'transient') return { status: 'transient_error', message: reasonText(reasons.busy, { api, status }) }
			const text = await response.text().catch(() => '')
			const body = refusalIn(Object(parsedIfJson(text))) || text.slice(0, 200)
			const task = kind === 'auth' || /api.?key/i.test(body) ? 'unseen' : 'lost'
			const sentence = reason(reasons[task === 'unseen' ? 'unseen' : 'pollFailed'], { api, status })
			return { status: 'failed', message: sentenceOf(withDetail(sentence, body)), task }
		},

		fetchResult: async (vendorTaskId) => {
			const url = vendor.statusUrl(vendorTaskId)
			const response = await query(url, headers).catch((error: unknown) => {
				if (vendor.bareNetworkErrors) throw error
				throw new TemporaryError(withDetail(reason('queryUnanswered', { api }), whyOf(error)), { cause: error })
			})
			const { ok, status } = response
			if (!ok) throw failedAnswer(status, reason(reasons.queryFailed, { api, status }))
			const answer = await readJson<Answer>(response)
			const ownApi = vendor.downloadNeedsKey ? { url, headers } : undefined
			const bytes = vendor.filmIn?.(answer) ?? (await downloadFilm(vendor.videoUrl(answer), resultName, ownApi))
			return { bytes, mimeType: VIDEO_MIME, costUsd: vendor.costUsd?.(answer) }
		},
	}
}

async function downloadFilm(film: string, api: Api, ownApi?: OwnApi): Promise<Uint8Array> {
	const failure = (status: number) => reason('downloadFailed', { api, code: `HTTP ${status}` })
	try {
		return (await downloadResult(film, failure, ownApi)).bytes
	} catch (error) {
		throw ownApi ? new TemporaryError(whyOf(error), { cause: error }) : error
	}
}

/** Orders a film like `sendOrder`. If no answer comes, the error begins with `unanswered`. */
export async function postOrder(url: string, headers: Headers, body: string, unanswered: Why): Promise<Response> {
	try {
		return await sendOrder(url, { method: 'POST', headers, body })
	} catch (error) {
		if (error instanceof VendorRefusal) throw error
		throw new Failure(withDetail(unanswered, describeNetworkFailure(error)), { cause: error })
	}
}

const QUERY_TIMEOUT_MS = 60_000

/**
 * Asks for the state of a task. The time limit is for the answer's start, because some contain the whole film. Throws if
 * a web page refuses to tell, because it knows nothing of the task.
 */
export async function query(url: string, headers: Headers): Promise<Response> {
	const waiting = new AbortController()
	const timer = setTimeout(() => waiting.abort(new Failure(reason('silence'))), QUERY_TIMEOUT_MS)
	try {
		const response = await send(url, { headers, signal: waiting.signal })
		// A film may lie in an answer that is OK, so `readJson` looks at that one.
		if (!response.ok) await assertNoPageIn(response)
		return response
	} finally {
		clearTimeout(timer)
	}
}

/** The result of a poll without an answer. The task is polled again, because it may still be running. */
export const networkTrouble = (error: unknown): PollResult => ({
	status: 'transient_error',
	message: sentenceOf(withDetail(reason('networkTrouble'), error instanceof Error ? error.message : undefined)),
})
