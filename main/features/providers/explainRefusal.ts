import { VendorRefusal } from '#ai'
import { findReason, reason, sentenceOf, type Why, whyOf, withDetail } from '#shared'
import { noteRefusal, providerNameOf } from './store'

const KNOWN: Partial<Record<string, 'accountEmpty' | 'wrongKey' | 'contentRefused' | 'textTooLong'>> = {
	broke: 'accountEmpty',
	stranger: 'wrongKey',
	unfit: 'contentRefused',
	long: 'textTooLong',
}

/** What people can do about it, where the vendor refuses their key, their account or what they want, or is out of order. */
export async function explainRefusal(error: unknown, providerId: string): Promise<Why | undefined> {
	const { kind, status = 0 } = error instanceof VendorRefusal ? error : {}
	const said = whyOf(error)
	if (!kind && status >= 500) {
		const outage = reason('outOfOrder', { provider: await providerNameOf(providerId), status })
		// Our own sentence would only say the same.
		return withDetail(outage, typeof said === 'string' ? said : said.said)
	}
	const name = kind && KNOWN[kind]
	if (!name) return undefined
	if (kind === 'stranger') await noteRefusal(providerId, sentenceOf(said))
	// Some adapters know the page where people pay.
	if (typeof said === 'object' && said.gaps?.page !== undefined) return said
	return withDetail(reason(name, { provider: await providerNameOf(providerId) }), said)
}

/** The same for a vendor that doesn't look for what it has taken, as the key is refused by now. Some adapters say so. */
export async function explainUnseen(message: string, providerId: string): Promise<string> {
	const own = findReason(message)
	if (own?.name === 'keyRejected' || own?.name === 'keyNotTaken') return message
	const provider = await providerNameOf(providerId)
	return sentenceOf(withDetail(reason('keyNoLongerGood', { provider }), own ? own.said : message))
}
