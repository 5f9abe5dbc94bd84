import type { fetch } from 'undici'
import { readBodyCapped } from '../../core/readBodyCapped'
import { isPrivateOrLocalUrl, lookUpPublicAddress, PrivateAddressError } from './privateAddress'

const MAX_REDIRECTS = 5
const REDIRECT_STATUSES = [301, 302, 303, 307, 308]

export type DownloadProblem =
	/** The address isn't on the public web. */
	| 'private'
	| 'tooManyRedirects'
	/** A redirect that doesn't say where to. */
	| 'noLocation'
	| 'refused'
	| 'timeout'
	/** Any other failure of the connection or the answer. `cause` describes it. */
	| 'broken'

/** Callers turn the `problem` into a message for the user. */
export class DownloadError extends Error {
	constructor(
		readonly problem: DownloadProblem,
		/** The URL that failed. After a redirect, this is not the URL that was asked for. */
		readonly address: string,
		/** "404 Not Found" */
		readonly status = '',
		options?: ErrorOptions,
	) {
		super(`${problem}: ${address}`, options)
	}
}

export interface DownloadOptions {
	timeoutMs: number
	maxBytes: number
	headers?: Record<string, string>
	signal?: AbortSignal
	fetch?: typeof fetch
}

/** Loads what lies at an address of the public web. Redirects are followed, and checked like the first address. */
export async function downloadPublic(
	url: string,
	{ timeoutMs, maxBytes, headers, signal: given, ...options }: DownloadOptions,
): Promise<{ bytes: Uint8Array; contentType: string }> {
	if (isPrivateOrLocalUrl(url)) throw new DownloadError('private', url)
	// Loaded when it is needed: the start of the app doesn't wait for it.
	const undici = await import('undici')
	const send = options.fetch ?? undici.fetch
	const dispatcher = new undici.Agent({ connect: { lookup: lookUpPublicAddress } })
	const timeout = AbortSignal.timeout(timeoutMs)
	const signal = given ? AbortSignal.any([given, timeout]) : timeout
	let address = url
	const request = () => send(address, { dispatcher, headers, signal, redirect: 'manual', credentials: 'omit' })
	try {
		let response = await request()
		for (let redirects = 1; REDIRECT_STATUSES.includes(response.status); redirects++) {
			if (redirects > MAX_REDIRECTS) throw new DownloadError('tooManyRedirects', address)
			const location = response.headers.get('location')
			if (!location) throw new DownloadError('noLocation', address)
			await response.body?.cancel()
			address = new URL(location, address).href
			if (isPrivateOrLocalUrl(address)) throw new DownloadError('private', address)
			response = await request()
		}
		if (!response.ok) throw new DownloadError('refused', address, `${response.status} ${response.statusText}`.trim())
		const bytes = await readBodyCapped(response, maxBytes, signal)
		return { bytes, contentType: response.headers.get('content-type') ?? '' }
	} catch (error) {
		given?.throwIfAborted()
		if (timeout.aborted) throw new DownloadError('timeout', address, '', { cause: error })
		if (error instanceof DownloadError) throw error
		const cause = causeOf(error)
		throw new DownloadError(cause instanceof PrivateAddressError ? 'private' : 'broken', address, '', { cause })
	} finally {
		// Ends the connections, because the rest of an answer may still be arriving.
		await dispatcher.destroy()
	}
}

/** Returns the error's own cause if there is one, because "fetch failed" doesn't say what went wrong. */
function causeOf(error: unknown): Error {
	if (!(error instanceof Error)) return new Error(String(error))
	return error.cause instanceof Error ? error.cause : error
}
