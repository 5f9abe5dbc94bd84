import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, type PluginManifest, reason } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { pluginsDir } from '../../core/paths'
import { broadcast } from '../../ipc/push'
import { removePluginProviderKeys } from '../providers/pluginKeys'
import { unregisterPluginContribution } from './contributions'
import { assertPluginAppVersion, assertPluginDependencies, assertPluginIntegrity } from './enableChecks'
import { disablePluginId, enablePluginId, isPluginEnabled } from './enabledPlugins'
import { getPluginManifest, pluginDirFor } from './manifest'
import { forgetModulesOf } from './modules'
import { deletePluginData } from './pluginData'
import { forgetPluginFaults } from './pluginFaults'
import { placePluginFolder } from './pluginFolders'
import { clearPluginSecrets } from './pluginSecrets'
import { unloadEverywhere } from './unloading'

/** The listeners of `onPluginsChanged`. */
const followers = new Set<() => Promise<void>>()

/** Calls the listener when a plugin was enabled, disabled or updated, before pages are told of the new state. */
export const onPluginsChanged = (listener: () => Promise<void>): void => void followers.add(listener)

const tellFollowers = () => Promise.all(Array.from(followers, (follow) => follow()))

/** Runs the changes of one plugin one after another, in call order. */
export const inTurn = <Result>(id: string, change: () => Promise<Result>): Promise<Result> =>
	queueFileTask(join(pluginsDir, id), change)

/** Unloads the plugin in all windows, and removes its vendors, job types and modules from the main process. */
async function unload(id: string): Promise<void> {
	await unloadEverywhere(id)
	// `unloadEverywhere` comes first, because a window that is still loading the plugin may register its vendors again.
	if (unregisterPluginContribution(id)) broadcast('providers:changed')
	forgetModulesOf(id)
}

/** Enables the plugin, and has every window load it. */
export async function announce(manifest: PluginManifest, enable = enablePluginId): Promise<PluginManifest> {
	await enable(manifest.id)
	forgetPluginFaults(manifest.id)
	await tellFollowers()
	broadcast('vellora:plugin:enable', manifest)
	return manifest
}

export const enablePlugin = (id: string): Promise<PluginManifest> =>
	inTurn(id, async () => {
		const manifest = await getPluginManifest(id)
		if (!manifest) throw new Failure(reason('pluginNotFound', { id }))
		assertPluginAppVersion(manifest)
		await assertPluginIntegrity(pluginDirFor(id), manifest)
		await assertPluginDependencies(manifest)
		return await announce(manifest)
	})

export const disablePlugin = (id: string): Promise<void> =>
	inTurn(id, async () => {
		await disablePluginId(id)
		await tellFollowers()
		await unload(id)
	})

/** Deletes the plugin together with its data, keys and secrets. */
export const uninstallPlugin = (id: string): Promise<void> =>
	inTurn(id, async () => {
		const folder = pluginDirFor(id)
		await disablePluginId(id)
		await tellFollowers()
		await unload(id)
		await removePluginProviderKeys(id)
		await clearPluginSecrets(id)
		await deletePluginData(id)
		await rm(folder, { recursive: true, force: true })
	})

/**
 * Installs the plugin from the folder `source`, which the caller has checked, and enables it. An installed version is
 * replaced, or makes the installation fail if `isNew` is set.
 */
export const placePlugin = (
	manifest: PluginManifest,
	source: string,
	{ isNew = false } = {},
): Promise<PluginManifest> =>
	inTurn(manifest.id, async () => {
		const { id } = manifest
		const folder = pluginDirFor(id)
		if (isNew && existsSync(folder)) throw new Failure(reason('pluginIsInstalled', { id, folder }))
		const former = (await isPluginEnabled(id)) ? await getPluginManifest(id) : null
		try {
			await placePluginFolder(id, source, () => unload(id))
		} catch (error) {
			// The windows may have unloaded the former version, so they load it again.
			if (former) broadcast('vellora:plugin:enable', former)
			throw error
		}
		return await announce(manifest)
	})
