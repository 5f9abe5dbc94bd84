import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginManifest } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { pluginsDir } from '../../core/paths'
import { broadcast } from '../../ipc/push'
import { removePluginProviderKeys } from '../providers/pluginKeys'
import { assertPluginAppVersion, assertPluginDependencies, assertPluginIntegrity } from './enableChecks'
import { disablePluginId, enablePluginId, isPluginEnabled } from './enabledPlugins'
import { getPluginManifest, pluginDirFor } from './manifest'
import { deletePluginData } from './pluginData'
import { placePluginFolder } from './pluginFolders'
import { clearPluginSecrets } from './pluginSecrets'
import { unloadEverywhere } from './unloading'

/** Changes of one plugin come one after another, whoever asks for them. */
const inTurn = <Result>(id: string, change: () => Promise<Result>): Promise<Result> =>
	queueFileTask(join(pluginsDir, id), change)

async function announce(manifest: PluginManifest): Promise<PluginManifest> {
	await enablePluginId(manifest.id)
	broadcast('vellora:plugin:enable', manifest)
	return manifest
}

export const enablePlugin = (id: string): Promise<PluginManifest> =>
	inTurn(id, async () => {
		const manifest = await getPluginManifest(id)
		if (!manifest) throw new Error(`plugin not found: ${id}`)
		assertPluginAppVersion(manifest)
		await assertPluginIntegrity(pluginDirFor(id), manifest)
		await assertPluginDependencies(manifest)
		return await announce(manifest)
	})

export const disablePlugin = (id: string): Promise<void> =>
	inTurn(id, async () => {
		await disablePluginId(id)
		await unloadEverywhere(id)
	})

/** Its data, keys and secrets go too. */
export const uninstallPlugin = (id: string): Promise<void> =>
	inTurn(id, async () => {
		const folder = pluginDirFor(id)
		await disablePluginId(id)
		await unloadEverywhere(id)
		await removePluginProviderKeys(id)
		await clearPluginSecrets(id)
		await deletePluginData(id)
		await rm(folder, { recursive: true, force: true })
	})

/** Takes the folder, which was checked, for the plugin, in place of an installed version if there is one. */
export const placePlugin = (manifest: PluginManifest, source: string): Promise<PluginManifest> =>
	inTurn(manifest.id, async () => {
		const { id } = manifest
		const former = (await isPluginEnabled(id)) ? await getPluginManifest(id) : null
		try {
			await placePluginFolder(id, source, () => unloadEverywhere(id))
		} catch (error) {
			// The windows have unloaded it.
			if (former) broadcast('vellora:plugin:enable', former)
			throw error
		}
		return await announce(manifest)
	})
