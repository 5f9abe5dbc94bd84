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

/** The error for a web page in place of a vendor's answer, such as the sign-in page of a public Wi-Fi. */
export const pageInstead = ({ ok, status }: Response, title: string): TemporaryError =>
	new TemporaryError(withDetail(reason('webPage'), ok ? title : `${status} — ${title}`))

/** Throws `pageInstead` if the text of the answer is a web page. */
export function assertNoPage(response: Response, text: string): void {
	const title = titleOfPage(text)
	if (title !== undefined) throw pageInstead(response, title)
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

/** Like `titleOfPage`, for a file. Its type alone doesn't tell, because some relays send films as `text/html`. */
export function titleOfPageFile({ headers }: Response, bytes: Uint8Array): string | undefined {
	const start = bytes.subarray(0, LONGEST_START)
	const isText = start.every((byte) => byte > 8)
	const isHtml = isText && headers.get('content-type')?.startsWith('text/html')
	return titleOfPage(new TextDecoder().decode(start), isHtml || undefined)
}
