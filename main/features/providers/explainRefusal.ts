import { VendorRefusal } from '#ai'
import { findReason, reason, sentenceOf, type Why, whyOf, withDetail } from '#shared'
import { noteRefusal, providerNameOf } from './store'

const EXPLAINED = ['accountEmpty', 'wrongKey', 'contentRefused', 'textTooLong'] as const

/**
 * The message for the user if the vendor refuses the key, the content or the length of a text, if the account is empty,
 * or if the vendor is out of order. `undefined` for other errors.
 */
export async function explainRefusal(error: unknown, providerId: string): Promise<Why | undefined> {
	const { kind, status = 0 } = error instanceof VendorRefusal ? error : {}
	const said = whyOf(error)
	if (!kind && status >= 500) {
		const outage = reason('outOfOrder', { provider: await providerNameOf(providerId), status })
		// Only the vendor's own message is added, because the app's sentence about it would repeat `outage`.
		return withDetail(outage, typeof said === 'string' ? said : said.said)
	}
	const name = EXPLAINED.find((explained) => explained === kind)
	if (!name) return undefined
	if (kind === 'wrongKey') await noteRefusal(providerId, sentenceOf(said))
	// Some adapters name the page where the user can pay, so their own message is kept.
	if (typeof said === 'object' && said.gaps?.page !== undefined) return said
	return withDetail(reason(name, { provider: await providerNameOf(providerId) }), said)
}

/**
 * The error for a job that the vendor no longer looks up, because it refuses the key now. An adapter's message that
 * says so already is kept.
 */
export async function explainUnseen(message: string, providerId: string): Promise<string> {
	const own = findReason(message)
	if (own?.name === 'keyRejected' || own?.name === 'keyNotTaken') return message
	const provider = await providerNameOf(providerId)
	return sentenceOf(withDetail(reason('keyNoLongerGood', { provider }), own ? own.said : message))
}
