import { RECORDS } from '#ai'
import { reason, reasonText, sentenceOf, withDetail } from '#shared'
import { unprotectSecret } from '../../core/secrets'
import { pluginVendorNeedsKey } from './contributedVendors'
import type { ProviderRecord } from './providerRecord'
import { getSessionProvider } from './sessions/registry'

/** The vendor types for which a key is optional. */
const KEYLESS_TYPES = new Set(['ollama', 'custom'])

export const hasKey = ({ apiKeyEnc }: ProviderRecord): boolean => apiKeyEnc !== ''

/** Whether the vendor type needs a key. Web sites need an account instead. Plugins say it of their own vendors. */
const needsKey = (type: string): boolean =>
	Object.hasOwn(RECORDS, type) ? !KEYLESS_TYPES.has(type) && !getSessionProvider(type) : pluginVendorNeedsKey(type)

export const lacksKey = (record: ProviderRecord): boolean => !hasKey(record) && needsKey(record.type)

/**
 * The reason why the provider probably can't be used now; `undefined` if none is known. If the vendor has refused the
 * key or the keychain is locked, orders are still tried, because that may be over by now.
 */
export function obstacleOf(record: ProviderRecord): string | undefined {
	const { name, apiKeyEnc, encrypted, refusal } = record
	if (lacksKey(record)) return reasonText('noKey', { provider: name })
	try {
		unprotectSecret(apiKeyEnc, encrypted && hasKey(record))
		return refusal === undefined ? undefined : sentenceOf(withDetail(reason('refusedKey', { provider: name }), refusal))
	} catch {
		return reasonText('keyLocked', { provider: name })
	}
}
