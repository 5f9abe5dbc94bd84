import { reason, type Why, withDetail } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, refused, saidIn } from '../http'
import { VendorRefusal } from '../refusals'
import { recordOf } from '../vendors'

/** Of an account without money the vendor speaks in quotas, which tell a newcomer nothing. */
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

/** Its check of contents has stopped the words, or the picture that it made of them. */
export const blocked = (by: string): VendorRefusal =>
	new VendorRefusal(withDetail(reason('blocked', { api: 'Gemini' }), by), 'unfit')
