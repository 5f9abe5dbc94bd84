import { Failure, type Why } from '#shared'
import { readText } from './readText'
import { toItsEnd } from './send'
import { textOfPage } from './textOfPage'
import { assertNoPage } from './webPage'

/** The start of a refusal's text, for relays and proxies that don't use a known format. */
interface Begun {
	beginning?: string
}

/** A vendor's answer as a record; one that is no JSON counts as empty. Throws if a web page has come with status 200. */
export async function readJson<Answer extends object>(response: Response): Promise<Partial<Answer> & Begun> {
	// If the text of a refusal can't be read, its status is enough.
	const text = await toItsEnd(readText(response)).catch((error) => (response.ok ? Promise.reject(error) : ''))
	if (response.ok) assertNoPage(response, text)
	const parsed = parsedIfJson(text)
	const answer = (typeof parsed === 'object' && parsed !== null ? parsed : {}) as Partial<Answer>
	return response.ok ? answer : { ...answer, beginning: beginningOf(typeof parsed === 'string' ? parsed : text) }
}

export const beginningOf = (text: string, length = 300): string => textOfPage(text).trim().slice(0, length)

/** Parsed when it is JSON, else as it came. */
export function parsedIfJson(text: string): unknown {
	try {
		return JSON.parse(text)
	} catch {
		return text
	}
}

/** `stringOf` and `listOf` return an empty value if the vendor has sent another type than expected. */
export const stringOf = (value: unknown): string => (typeof value === 'string' ? value : '')
export const listOf = <Item>(value: Item[] | null | undefined): Item[] =>
	Array.isArray(value) ? value.filter((item) => item !== null && item !== undefined) : []

/** How vendors explain a refusal. */
export interface ErrorAnswer extends Begun {
	error: { message?: string; code?: string | number; type?: string; status?: string; param?: string } | string | null
	/** MiniMax's older API adds this to its answers; a `status_code` of 0 means success. */
	base_resp: { status_code?: number; status_msg?: string } | null
	/** Some relays send this in place of `error`. */
	message: string
}

/** The reason for a refusal in `error` or `base_resp`. Empty if there is none. */
export function refusalIn({ error, base_resp }: Partial<ErrorAnswer>): string {
	const words = typeof error === 'string' ? error : stringOf(error?.message)
	return words || (base_resp?.status_code === 0 ? '' : stringOf(base_resp?.status_msg))
}

/** An error with the message that `refusalIn` finds, or with `otherwise` if there is none. */
export const vendorError = (answer: Partial<ErrorAnswer>, otherwise: Why): Error =>
	new Failure(refusalIn(answer) || otherwise)
