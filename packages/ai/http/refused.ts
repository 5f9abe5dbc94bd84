import { type Why, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { refusalKindOf, VendorRefusal } from '../refusals'
import { recordOf } from '../vendors'
import { type ErrorAnswer, refusalIn, stringOf } from './answers'
import { parseRetryAfter } from './fetchWithRetry'

interface Said {
	/** The vendor's name for what is wrong. */
	code?: string | number
	message?: string
	/** How the answer begins. Users see it where there is no message. */
	beginning?: string
}

/**
 * The error for an order that the vendor doesn't take: with its own words, else our sentence. It also knows what that means:
 * that the vendor is busy, for example. Some vendors refuse with status 200.
 */
export function refused({ type }: ProviderContext, response: Response, said: Said, why: Why): VendorRefusal {
	const { status, headers } = response
	const words = said.message || said.beginning || ''
	// The beginning says nothing of the kind: it may come from a company's web filter, whose page speaks of content policies.
	const kind = refusalKindOf({ status, code: said.code, message: said.message }, recordOf(type).signs)
	const retryAfterMs = parseRetryAfter(headers.get('retry-after')) ?? waitIn(words)
	return new VendorRefusal(said.message || withDetail(why, words), kind, retryAfterMs, status)
}

/** The same with our sentence before the vendor's words: it says what people can do. */
export function refusedWith(context: ProviderContext, response: Response, said: Said, why: Why): VendorRefusal {
	const { kind, retryAfterMs, status } = refused(context, response, said, why)
	return new VendorRefusal(withDetail(why, said.message || said.beginning), kind, retryAfterMs, status)
}

/** The usual form: "Please retry in 17.3s". */
function waitIn(message: string): number | undefined {
	const seconds = Number(/(?:retry|try again) in ([\d.]+) ?s/i.exec(message)?.[1])
	return seconds ? Math.ceil(seconds * 1000) : undefined
}

/** What an error in OpenAI's form says: most vendors answer so. */
export function saidIn(answer: Partial<ErrorAnswer>): Said {
	const { code, type, status, param } = Object(answer.error)
	const base = answer.base_resp?.status_code
	return {
		code: [code, type, status, param, base].filter(Boolean).join(' '),
		message: refusalIn(answer) || stringOf(answer.message),
		beginning: answer.beginning,
	}
}
