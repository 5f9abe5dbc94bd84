import { VendorRefusal } from '#ai'
import { reason, type Why, whyOf, withDetail } from '#shared'
import { providerNameOf } from './store'

const KNOWN = { broke: 'accountEmpty', stranger: 'wrongKey' } as const

/** What people can do about it, where their key or their account is why the vendor refuses. */
export async function explainRefusal(error: unknown, providerId: string): Promise<Why | undefined> {
	const { kind } = error instanceof VendorRefusal ? error : {}
	if (kind !== 'broke' && kind !== 'stranger') return undefined
	const said = whyOf(error)
	// Some adapters know the page where people pay.
	if (typeof said === 'object' && said.gaps?.page !== undefined) return said
	return withDetail(reason(KNOWN[kind], { provider: await providerNameOf(providerId) }), said)
}
