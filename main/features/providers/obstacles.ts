import { RECORDS } from '#ai'
import { reason, reasonText, sentenceOf, withDetail } from '#shared'
import { unprotectSecret } from '../../core/secrets'
import { pluginVendorNeedsKey } from './contributedVendors'
import type { ProviderRecord } from './providerRecord'
import { getSessionProvider } from './sessions/registry'

/** Whose servers also answer without a key. */
const KEYLESS_TYPES = new Set(['ollama', 'custom'])

export const hasKey = ({ apiKeyEnc }: ProviderRecord): boolean => apiKeyEnc !== ''

/** Web accounts are signed in, which takes no key. Of vendors without a record plugins say whether they need one. */
const needsKey = (type: string): boolean =>
	Object.hasOwn(RECORDS, type) ? !KEYLESS_TYPES.has(type) && !getSessionProvider(type) : pluginVendorNeedsKey(type)

export const lacksKey = (record: ProviderRecord): boolean => !hasKey(record) && needsKey(record.type)

/**
 * Why a provider can't be asked as things stand; nothing where it can. Cards, the tour and whoever looks for a provider go
 * by it. People may still ask one that its vendor has refused, or that is locked: that can be over by now.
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
