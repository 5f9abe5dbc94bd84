import type { MediaBytes } from '#ai'
import { reason, withDetail } from '#shared'

/**
 * Refuses what is no result but the news that there is none: such come with status 200 too. Which formats pictures,
 * films and sounds have is the vendors' business.
 */
export function assertMedia({ bytes, mimeType }: MediaBytes): void {
	if (bytes.length === 0) throw new Error(reason('emptyResult'))
	// Models may be JSON.
	const message = mimeType.startsWith('model/') ? undefined : messageIn(bytes)
	if (message !== undefined) throw new Error(withDetail(reason('messageForResult'), message))
}

const EXCERPT_LENGTH = 200

/** What a web page or JSON says. */
function messageIn(bytes: Uint8Array): string | undefined {
	const start = Buffer.from(bytes.subarray(0, 1000)).toString().trimStart()
	const isPage = /^(<!--.*?-->\s*)*<(!doctype html|html|head|body)\b/is.test(start)
	if (!isPage && !(/^[{[]/.test(start) && isJson(bytes))) return undefined
	const text = isPage ? start.replace(/<(style|script)\b.*?<\/\1>|<[^>]*>/gis, ' ') : start
	const title = /<title>\s*([^<]*[^<\s])/i.exec(start)?.[1]
	return (title ?? text).replace(/\s+/g, ' ').trim().slice(0, EXCERPT_LENGTH)
}

function isJson(bytes: Uint8Array): boolean {
	try {
		JSON.parse(Buffer.from(bytes).toString())
		return true
	} catch {
		return false
	}
}
