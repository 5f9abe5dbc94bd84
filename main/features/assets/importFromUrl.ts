/*
 * Fetches a picture by its http(s) address, checks by its bytes that it is one, and stores it as
 * an asset. Addresses in the user's buckets go through `resolveAssetBytes`, all others through
 * `downloadPublic`. Failures of reading, checking and storing meet in one `catch`, which words
 * them for the user and keeps the original error as `cause`.
 */
import type { ImportedAsset } from '#shared'
import { BodyTooLargeError } from '../../core/readBodyCapped'
import { findBucketObject } from '../storage/findBucketObject'
import { resolveAssetBytes, sniffMimeType } from './assetBytes'
import { DownloadError, type DownloadOptions, downloadPublic } from './downloadPublic'
import { storeUploadedAsset } from './storeAsset'

const IMPORT_LIMITS = { maxBytes: 10 * 1024 * 1024, timeoutMs: 30_000 }

/** Makes an asset of a picture on the public web or in one of the user's buckets. */
export async function importImageFromUrl(
	{ url }: { url: string; name?: string },
	options: Partial<DownloadOptions> = {},
): Promise<ImportedAsset> {
	const limits = { ...IMPORT_LIMITS, ...options }
	const shownUrl = url.slice(0, 80)
	if (!/^https?:\/\//i.test(url)) throw new Error(`importFromUrl 只收 http(s) URL: ${shownUrl}`)
	try {
		// The user's buckets are read with their own keys, because a URL may have expired or lead into a private network.
		const isOwn = await findBucketObject(url)
		const { bytes } = isOwn ? await resolveAssetBytes(url) : await downloadPublic(url, limits)
		if (bytes.length === 0) throw new Error(`下载为空: ${shownUrl}`)
		// The bytes decide the type. What the server claims in `content-type` is ignored.
		const mimeType = sniffMimeType(bytes)
		if (!mimeType.startsWith('image/')) throw new Error(`非图片类型(${mimeType}): ${shownUrl}`)
		return await storeUploadedAsset({ bytes, mimeType })
	} catch (cause) {
		if (cause instanceof DownloadError) {
			// An equal address means that the given URL itself was refused. After a redirect the
			// address is a different one, and `describeFailure` words that case.
			if (cause.problem === 'private' && cause.address === url)
				throw new Error(`拒绝本地/私网地址: ${shownUrl}`, { cause })
			if (cause.problem === 'timeout') throw new Error(`下载超时(${limits.timeoutMs}ms): ${shownUrl}`, { cause })
		}
		// The errors thrown above for empty files and other types also pass here, so their text
		// follows this prefix.
		throw new Error(`下载失败 ${shownUrl}: ${describeFailure(cause as Error, shownUrl)}`, { cause })
	}
}

function describeFailure(error: Error, shownUrl: string): string {
	if (!(error instanceof DownloadError)) return error.message
	const { problem, address, status, cause } = error
	if (problem === 'private') return `重定向到本地/私网地址: ${address.slice(0, 80)}`
	if (problem === 'tooManyRedirects') return `重定向过多: ${shownUrl}`
	if (problem === 'noLocation') return `重定向不可检查: ${shownUrl}`
	// "404 Not Found" is cut to "404".
	if (problem === 'refused') return `下载失败,状态码 ${status.slice(0, 3)}: ${shownUrl}`
	if (cause instanceof BodyTooLargeError) return cause.isAnnounced ? `超过 10MB 上限: ${shownUrl}` : '超过 10MB 上限'
	// Only `broken` is left here, and `downloadPublic` gives that an `Error` as its cause.
	return (cause as Error).message
}
