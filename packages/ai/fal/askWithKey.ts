import type { ProviderContext } from '../contract'
import { send, vendorHeaders } from '../http'
import { ownRecordOf, recordOf } from '../vendors'

/** Asks for a price, which fal only tells if the key is valid. Relays have no such request, so they aren't asked. */
export async function askFalWithKey(context: ProviderContext): Promise<Response | undefined> {
	const record = recordOf('fal')
	if (ownRecordOf(context) !== record) return undefined
	const url = `https://api.fal.ai/v1/models/pricing?endpoint_id=${encodeURIComponent(record.defaults.Image!)}`
	const headers = vendorHeaders(context, { authorization: `Key ${context.apiKey}` })
	return await send(url, { headers, signal: AbortSignal.timeout(10_000) })
}
