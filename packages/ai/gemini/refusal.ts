import { reason, type Why, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, parseApiError, refused } from '../http'
import { VendorRefusal } from '../refusals'
import { recordOf } from '../vendors'

/**
 * The error for a refused order. If the account has no credit or no paid plan, the error names the page where the user
 * can change that.
 */
export function geminiRefusal(
	context: ProviderContext,
	response: Response,
	answer: Partial<ErrorAnswer>,
	why: Why,
): VendorRefusal {
	const refusal = refused(context, response, parseApiError(answer), why)
	if (refusal.kind !== 'accountEmpty') return refusal
	const gaps = { api: 'Gemini', page: recordOf('gemini').keyPage! } as const
	return new VendorRefusal(reason(response.status === 402 ? 'noCredit' : 'needsPlan', gaps), 'accountEmpty')
}

/** The error if Gemini's content filter has stopped the prompt or the finished picture. */
export const blocked = (by: string): VendorRefusal =>
	new VendorRefusal(withDetail(reason('blocked', { api: 'Gemini' }), by), 'contentRefused')
