import { reason, type Why, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, refused, saidIn } from '../http'
import { VendorRefusal } from '../refusals'
import { recordOf } from '../vendors'

/**
 * The error for a refused order. If the account has no credit or no paid plan, the error says so, because Gemini's own
 * message only mentions quotas.
 */
export function geminiRefusal(
	context: ProviderContext,
	response: Response,
	answer: Partial<ErrorAnswer>,
	why: Why,
): VendorRefusal {
	const refusal = refused(context, response, saidIn(answer), why)
	if (refusal.kind !== 'broke') return refusal
	const gaps = { api: 'Gemini', page: recordOf('gemini').keyPage! } as const
	return new VendorRefusal(reason(response.status === 402 ? 'noCredit' : 'needsPlan', gaps), 'broke')
}

/** The error if Gemini's content filter has stopped the prompt or the finished picture. */
export const blocked = (by: string): VendorRefusal =>
	new VendorRefusal(withDetail(reason('blocked', { api: 'Gemini' }), by), 'unfit')
