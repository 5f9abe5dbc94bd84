/*
 * Orders films as background tasks. `submit` posts the order and returns the interaction's id,
 * from which `statusUrl` builds the address to ask for progress. Functions from `interactions`
 * then read the status, the film and the cost out of the answer. The film arrives either as data
 * in the answer or as an address to download.
 */
import { Failure, reason, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, VideoRequest } from '../contract'
import { fromBase64, readJson, refusalIn, stringOf, vendorHeaders } from '../http'
import { assertReferenceLimits } from '../references'
import { postOrder, videoTaskAdapter } from '../videoTask'
import { geminiBase } from './baseUrl'
import { filmCost, filmOrder, filmPart, filmStatus, type Interaction } from './interactions'
import { geminiRefusal } from './refusal'

const api = 'Gemini'

export const createGeminiVideoAdapter: AdapterFactory<AsyncMediaAdapter<VideoRequest>> = (context, modelId) => {
	const url = `${geminiBase(context)}/interactions`
	const headers = vendorHeaders(context, {
		'content-type': 'application/json',
		'x-goog-api-key': context.apiKey,
		// Keeps the format of requests and answers, even if the API changes.
		'api-revision': '2026-05-20',
	})
	return videoTaskAdapter<Interaction>({
		api,
		headers,
		submit: async (request) => {
			// Runs before the order is posted, so a request with unsuitable references never
			// reaches the API.
			assertReferenceLimits(api, context.type, modelId, request)
			const body = JSON.stringify(filmOrder(modelId, request))
			const response = await postOrder(url, headers, body, reason('submitUnanswered', { api, url }))
			const answer = await readJson<Interaction>(response)
			const { status } = response
			if (!response.ok) throw geminiRefusal(context, response, answer, reason('submitFailed', { api, status }))
			// Without an id the film could never be asked for, so an OK answer that lacks one
			// counts as not submitted.
			if (stringOf(answer.id)) return stringOf(answer.id)
			throw new Failure(withDetail(reason('notSubmitted', { api }), refusalIn(answer)))
		},
		statusUrl: (id) => `${url}/${id}`,
		readStatus: filmStatus,
		// Undefined means that the answer holds no film data.
		filmIn: (interaction) => {
			const data = stringOf(filmPart(interaction)?.data)
			return data ? fromBase64(data) : undefined
		},
		videoUrl: (interaction) => {
			const uri = stringOf(filmPart(interaction)?.uri)
			if (!uri) throw new Error(filmStatus(interaction).message)
			const address = new URL(uri)
			// Asks for the file's content instead of its description. `set` keeps other parameters
			// of the address and replaces an `alt` that is already there.
			address.searchParams.set('alt', 'media')
			return address.href
		},
		downloadNeedsKey: true,
		costUsd: filmCost,
	})
}
