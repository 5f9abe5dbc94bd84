import { useSyncExternalStore } from 'react'
import type { PluginManifest } from '#shared'
import { askAgain, queryEntry, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { type PluginState, pluginManager } from '../host/PluginManager'

export interface InstalledPlugin {
	manifest: PluginManifest
	/** The plugin is enabled, even if it fails to start. */
	isOn: boolean
	/** The plugin is only tried out in the playground, so it is disabled at the next start. */
	isTrial: boolean
	/** How the plugin does in this window. */
	state: PluginState
	/** What has failed in the plugin, in all windows. */
	faults: readonly PluginFault[]
}

type PluginFault = Awaited<ReturnType<typeof ipcClient.plugins.listFaults.invoke>>[number]

const shelf = queryEntry('plugins.shelf', async () => {
	const { discoverExternal, listEnabled, getManifest, listFaults } = ipcClient.plugins
	const [found, enabled, faults] = await Promise.all([
		discoverExternal.invoke(),
		listEnabled.invoke(),
		listFaults.invoke(),
	])
	const whole = await Promise.all(found.map(async (plugin) => (await getManifest.invoke(plugin.id)) ?? plugin))
	return { manifests: [...new Map(whole.map((manifest) => [manifest.id, manifest])).values()], enabled, faults }
}).queryOptions({})

/** This event makes the plugin manager read its list again. Plugins may also listen for it, and send it themselves. */
const REFRESH = 'vellora:plugins:refresh'
export const refreshPlugins = (): void => void window.dispatchEvent(new Event(REFRESH))

/**
 * Reads the list again after a `REFRESH` event, and on focus, because the user may have copied a plugin's folder
 * meanwhile. The returned function stops that.
 */
export function followRefreshes(): () => void {
	const refresh = () => askAgain(shelf.queryKey)
	for (const event of [REFRESH, 'focus']) window.addEventListener(event, refresh)
	return () => {
		for (const event of [REFRESH, 'focus']) window.removeEventListener(event, refresh)
	}
}

/** The plugins in the plugins folder. `undefined` until they are known. */
export function usePlugins(): InstalledPlugin[] | undefined {
	useSyncExternalStore(pluginManager.subscribe, pluginManager.revision)
	const { manifests, enabled = [], faults = [] } = useAnswer(shelf).data ?? {}
	const enabledById = new Map(enabled.map((plugin) => [plugin.id, plugin]))
	return manifests?.map((manifest) => {
		const state = pluginManager.getState(manifest.id)
		const inMain = enabledById.get(manifest.id)
		const isOn = inMain !== undefined || state.loaded || state.lastError !== undefined
		const own = faults.filter(({ pluginId }) => pluginId === manifest.id)
		return { manifest, isOn, isTrial: inMain?.isTrial === true, state, faults: own }
	})
}
