import type { ProviderContext } from '#ai'
import { readPluginData } from './pluginData'
import { getPluginSecret } from './pluginSecrets'

/** Gives the plugin's code in the main process access to the settings and secrets that the user has entered. */
export function pluginSettingsOf(pluginId: string): NonNullable<ProviderContext['settings']> {
	const readSecrets = new Set<string>()
	return {
		readSecrets,
		async get(key) {
			const data = await readPluginData(pluginId)
			const isRecord = typeof data === 'object' && data !== null && !Array.isArray(data)
			return isRecord && Object.hasOwn(data, key) ? (data as Record<string, unknown>)[key] : undefined
		},
		async getSecret(key) {
			const secret = await getPluginSecret(pluginId, key)
			if (secret) readSecrets.add(secret)
			return secret
		},
	}
}
