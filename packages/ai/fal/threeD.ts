/*
 * Makes 3-D models through fal's queue. `submit` posts the order and packs the task's id, its two
 * addresses and the mesh format into one string. `poll` and `fetchResult` unpack that string, so
 * the adapter keeps no state between the calls. `poll` reports a bad status as a result, while
 * `submit` and `fetchResult` throw. All requests but the mesh download go to the host that
 * `queueOf` picks.
 */
import { Failure, reason, reasonText, withDetail } from '#shared'
import type { AdapterFactory, AsyncMediaAdapter, PollResult, ProviderContext, ThreeDRequest } from '../contract'
import {
	classifyHttpStatus,
	downloadResult,
	jsonPost,
	readJson,
	refusedWith,
	sendOrder,
	stringOf,
	TemporaryError,
	trimmedBase,
	vendorHeaders,
} from '../http'
import { recordOf } from '../vendors'
import { networkTrouble, query } from '../videoTask'
import { type MeshAnswer, pickFalMesh } from './mesh'
import { type FalAnswer, falRefusalIn } from './refusal'
import { falThreeDOrder } from './threeDOrder'

const api = 'fal'
/** The host for orders that take a while. */
const QUEUE_HOST = 'https://queue.fal.run'

interface QueueAnswer extends FalAnswer {
	request_id: string
	status_url: string
	response_url: string
	status: string
	/** Why a completed task has no result. */
	error: string
}

export const createFal3dAdapter: AdapterFactory<AsyncMediaAdapter<ThreeDRequest>> = (context, modelId) => {
	if (!context.apiKey) throw new Failure(reason('keyNeeded', { api: 'fal 3D generation' }))
	const queue = queueOf(context)
	const key = { authorization: `Key ${context.apiKey}` }

	/**
	 * Sends a request to an address that the vendor has named. The host is always that of `queue`, so that relays are
	 * used here too and no other host gets the key.
	 */
	const ask = async (address: string): Promise<Response> => {
		// `new URL` throws on an empty address, which a task id without its parts would yield.
		// Since `ask` is async, callers get this as a rejection.
		const { pathname, search } = new URL(address)
		// The slash belongs to the test, or a longer host name that begins like the queue's would
		// match. Any other address keeps only its path and query: behind a base that ends in
		// `/fal`, `/a/b?c=1` becomes `/fal/a/b?c=1`.
		const url = address.startsWith(`${queue}/`) ? address : queue + pathname + search
		return await query(url, vendorHeaders(context, key))
	}

	return {
		submit: async (request) => {
			const body = falThreeDOrder(modelId, request)
			const response = await sendOrder(`${queue}/${modelId}`, jsonPost(context, key, body))
			const answer = await readJson<QueueAnswer>(response)
			const { request_id, status_url, response_url } = answer
			// All three values are needed, because the later steps know the task only by what is
			// packed here.
			if (response.ok && request_id && status_url && response_url) {
				// The order of the parts must match `unpackFalTaskId`.
				return { vendorTaskId: [request_id, status_url, response_url, request.format].join('|') }
			}
			const said = { message: falRefusalIn(answer), beginning: answer.beginning || reasonText('unknown') }
			throw refusedWith(context, response, said, reason('notTaken', { api: 'fal 3D', code: response.status }))
		},

		poll: async (taskId) => {
			const response = await ask(unpackFalTaskId(taskId).statusUrl).catch(networkTrouble)
			// Anything but a `Response` is what `networkTrouble` made of a failed request, so it
			// is passed on as the result.
			if (!(response instanceof Response)) return response
			if (!response.ok) return unanswered(response.status)
			// As the second argument of `then`, `networkTrouble` handles a body that can't be
			// read, but not an error thrown by `falTaskStatus`.
			return await readJson<QueueAnswer>(response).then(falTaskStatus, networkTrouble)
		},

		fetchResult: async (taskId) => {
			const { responseUrl, format } = unpackFalTaskId(taskId)
			const response = await ask(responseUrl)
			// Read before the status is checked, because the body of a refusal holds the vendor's
			// reason.
			const answer = await readJson<MeshAnswer & FalAnswer>(response)
			if (!response.ok) {
				const refusal = reason('resultNotFetched', { api: 'fal 3D', code: response.status })
				const message = withDetail(refusal, falRefusalIn(answer) || reason('unknown'))
				// A reason from the vendor itself is final, even if the status would allow another try.
				const isPassing = classifyHttpStatus(response.status) === 'transient' && !falRefusalIn(answer)
				throw isPassing ? new TemporaryError(message) : new Failure(message)
			}
			const mesh = pickFalMesh(answer, format)
			if (!mesh) throw new Failure(reason('noMesh', { api: 'fal 3D', keys: Object.keys(answer).join(', ') }))
			const failure = (code: number) => reason('downloadFailed', { api: 'fal 3D mesh', code })
			// The download gets no key, only the address. The MIME type is the one that
			// `pickFalMesh` chose, not the one that the download reports.
			return { bytes: (await downloadResult(mesh.url, failure)).bytes, mimeType: mesh.mimeType }
		},
	}
}

/** A provider with an address of its own, such as a relay, has no separate host for the queue. */
function queueOf({ baseURL = '' }: ProviderContext): string {
	const host = trimmedBase(baseURL)
	// The record's own host counts like an empty base, because fal's queue has a different host.
	return host && host !== recordOf('fal').host! ? host : QUEUE_HOST
}

function unpackFalTaskId(taskId: string) {
	// The defaults fill in parts that are absent, not parts that are empty.
	const [, statusUrl = '', responseUrl = '', format = 'glb'] = taskId.split('|')
	return { statusUrl, responseUrl, format }
}

function unanswered(status: number): PollResult {
	const message = reasonText('statusOf', { api, status })
	const kind = classifyHttpStatus(status)
	if (kind === 'transient') return { status: 'transient_error', message }
	// A rejected key says nothing about the task itself, hence `unseen` and not `lost`.
	if (kind === 'auth') return { status: 'failed', message: reasonText('keyNotTaken', { api, status }), task: 'unseen' }
	return { status: 'failed', message, task: 'lost' }
}

function falTaskStatus(answer: Partial<QueueAnswer>): PollResult {
	const { status, error } = answer
	switch (status) {
		case 'COMPLETED':
			// A completed task may still have ended with an error, so the status alone doesn't
			// prove success.
			return error ? { status: 'failed', message: stringOf(error) } : { status: 'succeeded' }
		case 'IN_QUEUE':
		case 'IN_PROGRESS':
			return { status: 'running' }
		// An answer without a status leaves the task's state open, so it is only a passing error.
		// An unfamiliar status is final.
		case undefined:
			return { status: 'transient_error', message: reasonText('unknownStatus', { api }) }
		default:
			return { status: 'failed', message: falRefusalIn(answer) || reasonText('stateOf', { api, state: status }) }
	}
}
