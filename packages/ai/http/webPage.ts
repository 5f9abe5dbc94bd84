import { reason, withDetail } from '#shared'
import { TemporaryError } from './send'
import { classifyHttpStatus } from './status'
import { textOfPage } from './textOfPage'

/** Matches the start of a web page. `<html>` and `<head>` may be missing there. */
const PAGE =
	/^\s*(?:<\?xml[^>]*>\s*)?(?:<!--(?:(?!-->).)*-->\s*)*<(?:!doctype html|html|head|body|title|meta|script)\b/is
const LONGEST_START = 10_000
const LONGEST_TITLE = 200

/** The title of a web page, or its first words if it has none. `undefined` if the text is no web page. */
export function titleOfPage(text: string, isPage = PAGE.test(text)): string | undefined {
	if (!isPage) return undefined
	const start = text.slice(0, LONGEST_START)
	const title = /<title\b[^>]*>\s*([^<]*[^<\s])/i.exec(start)?.[1] ?? start
	return textOfPage(`<html>${title}`).slice(0, LONGEST_TITLE)
}

/** Throws if a web page has come in place of a vendor's answer, such as the sign-in page of a public Wi-Fi. */
export function assertNoPage({ ok, status }: Response, text: string, isPage?: boolean): void {
	const title = titleOfPage(text, isPage)
	if (title === undefined) return
	throw new TemporaryError(withDetail(reason('webPage'), ok ? title : `${status} — ${title}`))
}

/**
 * Like `assertNoPage`, for an answer that is still to be read. The page of a gateway whose vendor is down is no sign-in
 * page, so it is let through.
 */
export async function assertNoPageIn(response: Response): Promise<void> {
	if (classifyHttpStatus(response.status) === 'transient') return
	const text = await response
		.clone()
		.text()
		.catch(() => '')
	assertNoPage(response, text)
}

/** Throws if a web page has come with a status that would otherwise mean a wrong key or an empty account. */
export async function withoutFalseBlame(response: Response): Promise<Response> {
	if (response.status === 401 || response.status === 402) await assertNoPageIn(response)
	return response
}

/** Like `assertNoPage`, for a file. Its type alone doesn't tell, because some relays send films as `text/html`. */
export function assertNoPageFile(response: Response, bytes: Uint8Array): void {
	const start = bytes.subarray(0, LONGEST_START)
	const isText = start.every((byte) => byte > 8)
	const isHtml = isText && response.headers.get('content-type')?.startsWith('text/html')
	assertNoPage(response, new TextDecoder().decode(start), isHtml || undefined)
}
