import { type Why, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { refusalKindOf, VendorRefusal } from '../refusals'
import { recordOf } from '../vendors'
import { type ErrorAnswer, refusalIn, stringOf } from './answers'
import { parseRetryAfter } from './fetchWithRetry'

interface Said {
	/** The vendor's error code. */
	code?: string | number
	message?: string
	/** How the answer begins. Users see it where there is no message. */
	beginning?: string
}

/**
 * The error for an order that the vendor refuses. It has the vendor's own message, or `why` if there is none. Its
 * `kind` says what the refusal means, such as a busy vendor. Some vendors refuse with status 200.
 */
export function refused({ type }: ProviderContext, response: Response, said: Said, why: Why): VendorRefusal {
	const { status, headers } = response
	const words = said.message || said.beginning || ''
	// `beginning` is left out, because it may be the page of a company's web filter, which mentions content policies.
	const kind = refusalKindOf({ status, code: said.code, message: said.message }, recordOf(type).signs)
	const retryAfterMs = parseRetryAfter(headers.get('retry-after')) ?? waitIn(words)
	return new VendorRefusal(said.message || withDetail(why, words), kind, retryAfterMs, status)
}

/** Like `refused`, but with `why` before the vendor's message, because `why` tells users what they can do. */
export function refusedWith(context: ProviderContext, response: Response, said: Said, why: Why): VendorRefusal {
	const { kind, retryAfterMs, status } = refused(context, response, said, why)
	return new VendorRefusal(withDetail(why, said.message || said.beginning), kind, retryAfterMs, status)
}

/** Finds the time to wait in messages such as "Please retry in 17.3s". */
function waitIn(message: string): number | undefined {
	const seconds = Number(/(?:retry|try again) in ([\d.]+) ?s/i.exec(message)?.[1])
	return seconds ? Math.ceil(seconds * 1000) : undefined
}

/** Reads an error in OpenAI's format, which most vendors use. */
export function parseApiError(answer: Partial<ErrorAnswer>): Said {
	const { code, type, status, param } = Object(answer.error)
	const base = answer.base_resp?.status_code
	return {
		code: [code, type, status, param, base].filter(Boolean).join(' '),
		message: refusalIn(answer) || stringOf(answer.message),
		beginning: answer.beginning,
	}
}
