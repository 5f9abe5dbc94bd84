import { reason, type Why } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, parseApiError, refused, refusedWith } from '../http'
import type { VendorRefusal } from '../refusals'

/**
 * The error for a refused order. If the user must first open the model in the vendor's console, the error says so,
 * because the vendor's own message doesn't.
 */
export function arkRefusal(
	context: ProviderContext,
	response: Response,
	answer: Partial<ErrorAnswer>,
	model: string,
	why: Why,
): VendorRefusal {
	const refusal = refused(context, response, parseApiError(answer), why)
	if (refusal.kind !== 'closed') return refusal
	return refusedWith(context, response, parseApiError(answer), reason('openInConsole', { model }))
}
