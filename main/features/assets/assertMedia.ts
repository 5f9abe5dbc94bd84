import { type MediaBytes, titleOfPage } from '#ai'
import { Failure, reason, withDetail } from '#shared'

/**
 * Throws if a vendor's result is empty, or is only a message, which some vendors send with status 200. The format of
 * pictures, films and sounds isn't checked.
 */
export function assertMedia({ bytes, mimeType }: MediaBytes): void {
	if (bytes.length === 0) throw new Failure(reason('emptyResult'))
	const message = messageIn(bytes, mimeType.startsWith('model/'))
	if (message !== undefined) throw new Failure(withDetail(reason('messageForResult'), message))
}

const EXCERPT_LENGTH = 200

/**
 * The message in a web page or in JSON, `undefined` for all other content. If `mayBeJson` is set, JSON isn't a message,
 * because it is also a format of 3-D models.
 */
function messageIn(bytes: Uint8Array, mayBeJson: boolean): string | undefined {
	const start = Buffer.from(bytes.subarray(0, 1000)).toString().trimStart()
	const isMessage = !mayBeJson && /^[{[]/.test(start) && isJson(bytes)
	return titleOfPage(start) ?? (isMessage ? start.replace(/\s+/g, ' ').trim().slice(0, EXCERPT_LENGTH) : undefined)
}

function isJson(bytes: Uint8Array): boolean {
	try {
		JSON.parse(Buffer.from(bytes).toString())
		return true
	} catch {
		return false
	}
}
