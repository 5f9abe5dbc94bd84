import { reasonText } from '#shared'
import { pluginVendorLacksKey } from './contributedVendors'
import { keysTried } from './keyTrials'
import { resolveRoute } from './routes'
import { isSignedInAt } from './sessions/accounts'
import { getSessionProvider } from './sessions/registry'
import { listProviders } from './store'

export interface Readiness {
	isReady: boolean
	/** Why a provider that the user has set up can't be asked. */
	obstacle?: string
}

/**
 * Can pictures, texts or films be made now? For each of them, only the provider that `resolveRoute` finds counts. Waits
 * for the tests of new keys first.
 */
export async function readReadiness(): Promise<Readiness> {
	await keysTried()
	const providers = await listProviders()
	const canBeAsked = async (providerId: string) => {
		const stored = providers.find(({ id }) => id === providerId)
		if (!stored) return !(await pluginVendorLacksKey(providerId))
		const { type, obstacle } = stored
		return !obstacle && (!getSessionProvider(type) || (await isSignedInAt(providerId)))
	}
	for (const task of ['text-to-image', 'text', 'text-to-video'] as const) {
		const server = await resolveRoute(task).catch(() => undefined)
		if (server && (await canBeAsked(server.providerId))) return { isReady: true }
	}
	const troubled = providers.find(({ hasKey, obstacle }) => hasKey && obstacle)
	const off = providers.find(({ hasKey, enabled }) => hasKey && !enabled)
	return {
		isReady: false,
		obstacle: troubled?.obstacle ?? (off && reasonText('switchedOff', { provider: off.name })),
	}
}
