import { Failure, reason, type Why, whyOf, withDetail } from '#shared'
import type { AdapterCallOptions } from '../contract'
import { sleepFor } from './fetchWithRetry'
import { readFewAtOnce } from './readText'
import { send, TemporaryError, toItsEnd } from './send'
import { classifyHttpStatus } from './status'
import { pageInstead, titleOfPageFile } from './webPage'

/** The API that a result lies behind, with the headers that contain the key. */
export interface OwnApi {
	url: string
	headers: Headers
}

const LONGEST_SILENCE_MS = 60_000
/** The waits before a download is repeated after a 404. Some services name an address just before the file is there. */
const UNTIL_THERE_MS = [1000, 3000]

/** Downloads a result. The key is only sent if `api` is given, for results behind the vendor's own API. */
export async function downloadResult(url: string, failure: (status: number) => Why, api?: OwnApi) {
	const { signal, onNews, end } = watchForSilence(LONGEST_SILENCE_MS)
	try {
		const ask = () => (api ? sendWithKey(url, api, signal) : send(url, { signal }))
		let response = await ask()
		for (const delayMs of UNTIL_THERE_MS) {
			if (api || response.status !== 404) break
			await response.body?.cancel()
			await sleepFor(delayMs)
			response = await ask()
		}
		const { ok, status } = response
		if (!ok && classifyHttpStatus(status) !== 'auth') throw failedAnswer(status, failure(status))
		const bytes = await toItsEnd(readBytes(response, onNews))
		const title = titleOfPageFile(response, bytes)
		// A public Wi-Fi may answer for an `http:` address with its sign-in page, also with the status of a refusal. For an
		// `https:` address such a page comes from the host, for example because the link has expired, or from a company's
		// filter.
		if (title !== undefined && (ok || new URL(url).protocol === 'http:')) throw pageInstead(response, title)
		if (!ok) throw failedAnswer(status, withDetail(failure(status), title))
		return { bytes, contentType: response.headers.get('content-type') }
	} finally {
		end()
	}
}

/** `signal` fires if `onNews` isn't called for `longestMs`. */
export function watchForSilence(longestMs: number) {
	const silence = new AbortController()
	const timer = setTimeout(() => silence.abort(new Failure(reason('silence'))), longestMs)
	return { signal: silence.signal, onNews: () => void timer.refresh(), end: () => clearTimeout(timer) }
}

/** The error for an answer that is not OK. */
export const failedAnswer = (status: number, why: Why): Error =>
	classifyHttpStatus(status) === 'transient' ? new TemporaryError(why) : new Failure(why)

const MAX_REDIRECTS = 5

/** Follows redirects itself, because `fetch` would send a key in `x-goog-api-key` to other hosts, too. */
async function sendWithKey(url: string, api: OwnApi, signal: AbortSignal): Promise<Response> {
	let address = new URL(url)
	for (let redirects = 0; ; redirects++) {
		const headers = address.origin === new URL(api.url).origin ? api.headers : undefined
		const response = await send(address.href, { headers, signal, redirect: 'manual' })
		const location = response.status >= 300 && response.status < 400 && response.headers.get('location')
		if (!location || redirects === MAX_REDIRECTS) return response
		await response.body?.cancel()
		address = new URL(location, address)
	}
}

export async function readBytes(response: Response, onNews: () => void): Promise<Uint8Array> {
	const chunks: Uint8Array[] = []
	for await (const chunk of response.body ?? []) {
		onNews()
		chunks.push(chunk)
	}
	const { buffer, byteOffset, byteLength } = Buffer.concat(chunks)
	return new Uint8Array(buffer, byteOffset, byteLength)
}

const FIRST_DELAY_MS = 800
const LONGEST_DELAY_MS = 15_000
const PATIENCE_MS = 60 * 60_000

/** The picture was made and is billed, but can't be downloaded. */
export class LostPictureError extends Failure {}

/** Retries for an hour, because the picture is billed already and, unlike a film, can't be asked for again later. */
export async function downloadPicture(
	url: string,
	failure: (status: number) => Why,
	{ signal, stall }: AdapterCallOptions = {},
) {
	let delayMs = FIRST_DELAY_MS
	for (let waitedMs = 0; ; waitedMs += delayMs, delayMs = Math.min(2 * delayMs, LONGEST_DELAY_MS)) {
		try {
			const picture = await readFewAtOnce(() => downloadResult(url, failure))
			stall?.()
			return picture
		} catch (error) {
			if (!(error instanceof TemporaryError) || waitedMs >= PATIENCE_MS)
				throw new LostPictureError(whyOf(error), { cause: error })
			signal?.throwIfAborted()
			stall?.(error)
			await sleepFor(delayMs)
		}
	}
}
