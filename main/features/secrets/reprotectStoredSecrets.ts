import { secretsStatus } from '../../core/secrets'
import { reprotectAuthRecord } from '../auth/authStore'
import { reprotectProviderKeys } from '../providers/store'

/** Stores that may hold secrets from a time without a keychain. Each answers how many it has encrypted now. */
const stores = {
	providers: reprotectProviderKeys,
	auth: async () => Number(await reprotectAuthRecord()),
}

/** Encrypts what was stored in the open, as soon as the system's keychain is there. */
export async function reprotectStoredSecrets(): Promise<void> {
	if (!secretsStatus().encrypted) return
	const counts: string[] = []
	let total = 0
	for (const [name, reprotect] of Object.entries(stores)) {
		const count = await reprotect().catch((error) => {
			console.error(`[secrets] re-protect failed for ${name}: ${error instanceof Error ? error.message : error}`)
			return 0
		})
		total += count
		counts.push(`${name}=${count}`)
	}
	if (total > 0) console.log(`[secrets] re-protected ${total} record(s): ${counts.join(' ')}`)
}
