import { changeJsonList, readJsonList } from '../../core/jsonList'
import { pluginKeysFile } from '../../core/paths'
import { needsReprotect, protectSecret, unlockSecrets, unprotectSecret } from '../../core/secrets'
import { reprotectSecret } from './secretHeaders'

/** The key of a vendor type that a plugin contributed. */
interface PluginProviderKey {
	providerType: string
	pluginId: string
	apiKeyEnc: string
	encrypted: boolean
	updatedAt: string
}

const readKeys = async (): Promise<PluginProviderKey[]> => (await readJsonList(pluginKeysFile)) as PluginProviderKey[]

const changeKeys = (change: (keys: PluginProviderKey[]) => PluginProviderKey[]): Promise<void> =>
	changeJsonList(pluginKeysFile, (keys, write) => write(change(keys as PluginProviderKey[])))

/** Stores the key of a vendor type. Each type has one key, so a key that another plugin has stored is replaced. */
export async function setPluginProviderKey(pluginId: string, providerType: string, key: string): Promise<void> {
	await unlockSecrets()
	const { blob: apiKeyEnc, encrypted } = protectSecret(key)
	const entry = { providerType, pluginId, apiKeyEnc, encrypted, updatedAt: new Date().toISOString() }
	await changeKeys((keys) => {
		const isStored = keys.some((other) => other.providerType === providerType)
		return isStored ? keys.map((other) => (other.providerType === providerType ? entry : other)) : [...keys, entry]
	})
}

export async function getPluginProviderKey(providerType: string): Promise<string | undefined> {
	const entry = (await readKeys()).find((key) => key.providerType === providerType)
	if (entry?.encrypted) await unlockSecrets()
	return entry && unprotectSecret(entry.apiKeyEnc, entry.encrypted)
}

export const removePluginProviderKey = (pluginId: string, providerType: string): Promise<void> =>
	changeKeys((keys) => keys.filter((key) => !(key.pluginId === pluginId && key.providerType === providerType)))

/** Removes all keys of a plugin that is being uninstalled. */
export const removePluginProviderKeys = (pluginId: string): Promise<void> =>
	changeKeys((keys) => keys.filter((key) => key.pluginId !== pluginId))

/** Encrypts keys that were stored as plain text, if that is possible now. Returns how many it changed. */
export const reprotectPluginKeys = (): Promise<number> =>
	changeJsonList(pluginKeysFile, async (stored, write) => {
		const keys = stored as PluginProviderKey[]
		const open = new Set(keys.filter(({ encrypted }) => needsReprotect(encrypted)))
		if (open.size > 0) await write(keys.map((key) => (open.has(key) ? reprotectKey(key) : key)))
		return open.size
	})

function reprotectKey(key: PluginProviderKey): PluginProviderKey {
	const { blob: apiKeyEnc, encrypted } = reprotectSecret({ blob: key.apiKeyEnc, encrypted: key.encrypted })
	return { ...key, apiKeyEnc, encrypted, updatedAt: new Date().toISOString() }
}

/** The vendor types for which `setPluginProviderKey` has stored a key. */
export const pluginProviderKeyPresence = async (): Promise<Record<string, true>> =>
	Object.fromEntries((await readKeys()).map((key) => [key.providerType, true]))
