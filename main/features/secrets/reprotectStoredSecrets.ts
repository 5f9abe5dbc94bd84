import { errorText } from '#shared'
import { secretsStatus } from '../../core/secrets'
import { reprotectAuthRecord } from '../auth/authStore'
import { reprotectPluginSecrets } from '../plugins/pluginSecrets'
import { reprotectPluginKeys } from '../providers/pluginKeys'
import { reprotectProviderSessions } from '../providers/sessions/accountStore'
import { reprotectProviderKeys } from '../providers/store'
import { reprotectStorageSecrets } from '../storage/store'

/**
 * Stores that may hold secrets from a time without a keychain. `reprotect` returns how many it has encrypted, or `true`
 * for one.
 */
const stores = [
	{ name: 'providers', countedAs: 'providers', reprotect: reprotectProviderKeys },
	{ name: 'plugin keys', countedAs: 'pluginKeys', reprotect: reprotectPluginKeys },
	{ name: 'plugin secrets', countedAs: 'plugins', reprotect: reprotectPluginSecrets },
	{ name: 'provider sessions', countedAs: 'sessions', reprotect: reprotectProviderSessions },
	{ name: 'storage secrets', countedAs: 'storage', reprotect: reprotectStorageSecrets },
	{ name: 'auth token', countedAs: 'auth', reprotect: reprotectAuthRecord },
]

/** Encrypts the secrets that were stored unencrypted, if the system has a keychain now. */
export async function reprotectStoredSecrets(): Promise<void> {
	if (!secretsStatus().encrypted) return
	const counts: string[] = []
	let total = 0
	for (const { name, countedAs, reprotect } of stores) {
		const count = await reprotect().catch((error) => {
			console.error(`[secrets] re-protect failed for ${name}: ${errorText(error)}`)
			return 0
		})
		total += Number(count)
		counts.push(`${countedAs}=${count}`)
	}
	if (total > 0) console.log(`[secrets] re-protected ${total} record(s): ${counts.join(' ')}`)
}
