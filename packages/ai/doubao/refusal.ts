import { reason, type Why } from '#shared'
import type { ProviderContext } from '../contract'
import { type ErrorAnswer, refused, refusedWith, saidIn } from '../http'
import type { VendorRefusal } from '../refusals'

/** Models are opened by hand, one by one; the vendor says only that this one isn't. */
export function arkRefusal(
	context: ProviderContext,
	response: Response,
	answer: Partial<ErrorAnswer>,
	model: string,
	why: Why,
): VendorRefusal {
	const refusal = refused(context, response, saidIn(answer), why)
	if (refusal.kind !== 'closed') return refusal
	return refusedWith(context, response, saidIn(answer), reason('openInConsole', { model }))
}
