import { describeNetworkFailure } from '#ai'
import { REQUEST_TIMEOUT_MS } from './bucketService'

export interface ServiceRequest {
	method: string
	url: string
	headers: Record<string, string>
	body?: string
}

/**
 * Sends the requests of `ali-oss` and `@volcengine/tos-sdk` with `fetch`, so that they use the app's proxy and have a
 * time limit.
 */
export async function sendRequest({ method, url, headers, body }: ServiceRequest) {
	// `fetch` sets these two headers itself.
	const sent = Object.entries(headers).filter(([name]) => !/^(content-length|host)$/i.test(name))
	try {
		const response = await fetch(url, {
			method,
			headers: Object.fromEntries(sent),
			body: body || undefined,
			redirect: 'manual',
			signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
		})
		return {
			status: response.status,
			headers: Object.fromEntries(response.headers),
			text: await response.text(),
		}
	} catch (error) {
		throw new Error(describeNetworkFailure(error), { cause: error })
	}
}
