/*
 * Keeps the secrets of each plugin as a JSON list in a file named after the plugin's id, each
 * value as a blob with a flag that says whether it is encrypted. Changes go through
 * `changeJsonList`, and lookups read the file anew. Setting and clearing tell the pages which key
 * changed, but not its value; encrypting again tells them nothing.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isValidPluginId } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { pluginSecretsDir } from '../../core/paths'
import { needsReprotect, type ProtectedSecret, protectSecret, unlockSecrets, unprotectSecret } from '../../core/secrets'
import { broadcast } from '../../ipc/push'
import { isPluginFolderId } from './manifest'

interface PluginSecretEntry extends ProtectedSecret {
	key: string
	updatedAt: string
}

const fileOf = (id: string) => join(pluginSecretsDir, `${id}.json`)

const entryOf = (key: string, value: string): PluginSecretEntry => ({
	key,
	...protectSecret(value),
	updatedAt: new Date().toISOString(),
})

/** An empty value deletes the secret. */
export async function setPluginSecret(id: string, key: string, value: string): Promise<void> {
	if (!isPluginFolderId(id)) throw new Error(`[plugins] unsafe plugin id for secret store: "${id}"`)
	if (!isValidPluginId(key)) {
		throw new Error(`[plugins] unsafe secret key "${key}" for plugin "${id}" — allowed: letters, digits, . _ : -`)
	}
	// `entryOf` encrypts synchronously inside the callback below, so the unlocking has to be over
	// by then. A deletion encrypts nothing and skips it.
	if (value) await unlockSecrets()
	await changeJsonList(fileOf(id), (stored, write) => {
		// Taking out the old entry first keeps one entry per key. A changed secret moves to the
		// end of the list.
		const others = (stored as PluginSecretEntry[]).filter((entry) => entry.key !== key)
		return write(value === '' ? others : [...others, entryOf(key, value)])
	})
	broadcast('vellora:plugin:data-changed', { pluginId: id, storeId: `secret:${key}` })
}

async function findSecret(id: string, key: string): Promise<PluginSecretEntry | undefined> {
	// A malformed id or key reads as a missing secret here, whereas `setPluginSecret` throws.
	if (!isPluginFolderId(id) || !isValidPluginId(key)) return undefined
	return ((await readJsonList(fileOf(id))) as PluginSecretEntry[]).find((entry) => entry.key === key)
}

/** Only for the plugin's code in the main process. */
export async function getPluginSecret(id: string, key: string): Promise<string | undefined> {
	const entry = await findSecret(id, key)
	if (entry?.encrypted) await unlockSecrets({ inBackground: true })
	return entry && unprotectSecret(entry.blob, entry.encrypted)
}

/** The secrets of all plugins, also of disabled ones. Throws if one can't be decrypted. */
export async function readAllSecrets(): Promise<string[]> {
	// A folder that can't be read, for example because it doesn't exist yet, counts as holding no
	// secrets.
	const names = await readdir(pluginSecretsDir).catch(() => [])
	const files = names.filter((name) => name.endsWith('.json')).map((name) => readJsonList(join(pluginSecretsDir, name)))
	const entries = (await Promise.all(files)).flat() as PluginSecretEntry[]
	if (entries.some(({ encrypted }) => encrypted)) await unlockSecrets({ inBackground: true })
	return entries.map(({ blob, encrypted }) => unprotectSecret(blob, encrypted))
}

export const hasPluginSecret = async (id: string, key: string): Promise<boolean> =>
	(await findSecret(id, key)) !== undefined

export async function clearPluginSecrets(id: string): Promise<void> {
	if (!isPluginFolderId(id)) return
	// A list that is empty already isn't written again, but the event below goes out either way.
	await changeJsonList(fileOf(id), (stored, write) => (stored.length > 0 ? write([]) : Promise.resolve()))
	broadcast('vellora:plugin:data-changed', { pluginId: id, storeId: 'secret:*' })
}

/** Encrypts secrets that were stored as plain text, if that is possible now. Returns their number. */
export async function reprotectPluginSecrets(): Promise<number> {
	const names = await readdir(pluginSecretsDir).catch(() => [])
	let count = 0
	for (const name of names.filter((name) => name.endsWith('.json'))) {
		await changeJsonList(join(pluginSecretsDir, name), async (stored, write) => {
			const entries = stored as PluginSecretEntry[]
			// The set holds the entry objects themselves, so `open.has(entry)` compares by
			// identity. The others are written back unchanged and in their old places.
			const open = new Set(entries.filter(({ encrypted }) => needsReprotect(encrypted)))
			if (open.size === 0) return
			await write(
				entries.map((entry) =>
					open.has(entry) ? entryOf(entry.key, unprotectSecret(entry.blob, entry.encrypted)) : entry,
				),
			)
			count += open.size
		})
	}
	return count
}
