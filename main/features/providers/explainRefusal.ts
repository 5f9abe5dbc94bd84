import { VendorRefusal } from '#ai'
import { reason, sentenceOf, type Why, whyOf, withDetail } from '#shared'
import { noteRefusal, providerNameOf } from './store'

const KNOWN: Partial<Record<string, 'accountEmpty' | 'wrongKey' | 'contentRefused'>> = {
	broke: 'accountEmpty',
	stranger: 'wrongKey',
	unfit: 'contentRefused',
}

/** What people can do about it, where the vendor refuses their key, their account or what they want. */
export async function explainRefusal(error: unknown, providerId: string): Promise<Why | undefined> {
	const { kind } = error instanceof VendorRefusal ? error : {}
	const name = kind && KNOWN[kind]
	if (!name) return undefined
	const said = whyOf(error)
	if (kind === 'stranger') await noteRefusal(providerId, sentenceOf(said))
	// Some adapters know the page where people pay.
	if (typeof said === 'object' && said.gaps?.page !== undefined) return said
	return withDetail(reason(name, { provider: await providerNameOf(providerId) }), said)
}
