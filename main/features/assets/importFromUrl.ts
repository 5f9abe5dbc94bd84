import type { fetch, Response } from 'undici'
import type { ImportedAsset } from '#shared'
import { sniffMimeType } from './assetBytes'
import { isPrivateOrLocalUrl, lookUpPublicAddress, PrivateAddressError } from './privateAddress'
import { storeUploadedAsset } from './storeAsset'

const IMPORT_MAX_BYTES = 10 * 1024 * 1024
const IMPORT_TIMEOUT_MS = 30_000
const IMPORT_MAX_REDIRECTS = 5
const REDIRECT_STATUSES = [301, 302, 303, 307, 308]

interface ImportOptions {
	fetch?: typeof fetch
	timeoutMs?: number
	maxBytes?: number
}

/** Makes an asset of a picture on the public web. */
export async function importImageFromUrl(
	{ url }: { url: string; name?: string },
	{ timeoutMs = IMPORT_TIMEOUT_MS, maxBytes = IMPORT_MAX_BYTES, ...options }: ImportOptions = {},
): Promise<ImportedAsset> {
	const shownUrl = url.slice(0, 80)
	const refusal = `拒绝本地/私网地址: ${shownUrl}`
	if (!/^https?:\/\//i.test(url)) throw new Error(`importFromUrl 只收 http(s) URL: ${shownUrl}`)
	if (isPrivateOrLocalUrl(url)) throw new Error(refusal)

	// Loaded when it is needed: the start of the app doesn't wait for it.
	const undici = await import('undici')
	const send = options.fetch ?? undici.fetch
	const dispatcher = new undici.Agent({ connect: { lookup: lookUpPublicAddress } })
	const signal = AbortSignal.timeout(timeoutMs)
	let address = url
	const request = () => send(address, { dispatcher, signal, redirect: 'manual', credentials: 'omit' })
	try {
		let response = await request()
		for (let redirects = 1; REDIRECT_STATUSES.includes(response.status); redirects++) {
			if (redirects > IMPORT_MAX_REDIRECTS) throw new Error(`重定向过多: ${shownUrl}`)
			const location = response.headers.get('location')
			if (!location) throw new Error(`重定向不可检查: ${shownUrl}`)
			await response.body?.cancel()
			address = new URL(location, address).href
			if (isPrivateOrLocalUrl(address)) throw new PrivateAddressError()
			response = await request()
		}
		if (!response.ok) throw new Error(`下载失败,状态码 ${response.status}: ${shownUrl}`)
		if (Number(response.headers.get('content-length')) > maxBytes) throw new Error(`超过 10MB 上限: ${shownUrl}`)
		const bytes = await readBodyCapped(response, maxBytes, signal)
		if (bytes.length === 0) throw new Error(`下载为空: ${shownUrl}`)
		const mimeType = sniffMimeType(bytes)
		if (!mimeType.startsWith('image/')) throw new Error(`非图片类型(${mimeType}): ${shownUrl}`)
		return await storeUploadedAsset({ bytes, mimeType })
	} catch (error) {
		if (signal.aborted) throw new Error(`下载超时(${timeoutMs}ms): ${shownUrl}`, { cause: error })
		const reason = reasonOf(error)
		const isPrivate = reason instanceof PrivateAddressError
		if (isPrivate && address === url) throw new Error(refusal, { cause: error })
		const message = isPrivate ? `重定向到本地/私网地址: ${address.slice(0, 80)}` : reason.message
		throw new Error(`下载失败 ${shownUrl}: ${message}`, { cause: error })
	} finally {
		// Whatever of a body is still on its way isn't wanted any more.
		await dispatcher.destroy()
	}
}

/** "fetch failed" alone helps nobody. */
function reasonOf(error: unknown): Error {
	if (!(error instanceof Error)) return new Error(String(error))
	return error.cause instanceof Error ? error.cause : error
}

async function readBodyCapped(response: Response, maxBytes: number, signal: AbortSignal): Promise<Uint8Array> {
	const chunks: Uint8Array[] = []
	let size = 0
	for await (const chunk of response.body ?? []) {
		signal.throwIfAborted()
		size += chunk.length
		if (size > maxBytes) throw new Error('超过 10MB 上限')
		chunks.push(chunk)
	}
	return Buffer.concat(chunks)
}
