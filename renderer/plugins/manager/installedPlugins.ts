import { useSyncExternalStore } from 'react'
import { create } from 'zustand'
import type { PluginManifest } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { onPush } from '../../core/pageBridge'
import { type PluginState, pluginManager } from '../host/PluginManager'

export interface InstalledPlugin {
	manifest: PluginManifest
	/** It runs in every window, or would if it could. */
	isOn: boolean
	/** It is tried out in the playground, and runs until the app ends. */
	isTrial: boolean
	/** How it does in this window. */
	state: PluginState
	/** What has failed in it, in all windows. */
	faults: readonly PluginFault[]
}

type PluginFault = Awaited<ReturnType<typeof ipcClient.plugins.listFaults.invoke>>[number]

interface Shelf {
	/** Undefined until they are known. */
	manifests?: PluginManifest[]
	enabledIds: ReadonlySet<string>
	trialIds: ReadonlySet<string>
	faults: readonly PluginFault[]
}

const useShelf = create<Shelf>(() => ({ enabledIds: new Set(), trialIds: new Set(), faults: [] }))

/** Plugins may listen for it, and send it after they have changed something. */
const REFRESH = 'vellora:plugins:refresh'
export const refreshPlugins = (): void => void window.dispatchEvent(new Event(REFRESH))

let readings = 0

async function readShelf(): Promise<void> {
	const reading = ++readings
	const { discoverExternal, listEnabled, getManifest, listFaults } = ipcClient.plugins
	try {
		const [found, enabled, faults] = await Promise.all([
			discoverExternal.invoke(),
			listEnabled.invoke(),
			listFaults.invoke(),
		])
		const whole = await Promise.all(found.map(async (plugin) => (await getManifest.invoke(plugin.id)) ?? plugin))
		if (reading !== readings) return
		const manifests = [...new Map(whole.map((manifest) => [manifest.id, manifest])).values()]
		const idsOf = (plugins: typeof enabled) => new Set(plugins.map(({ id }) => id))
		const trialIds = idsOf(enabled.filter(({ isTrial }) => isTrial))
		useShelf.setState({ manifests, enabledIds: idsOf(enabled), trialIds, faults })
	} catch (error) {
		console.error('[plugins] load available failed:', error)
	}
}

/** Keeps `usePlugins` true until the returned function is called. */
export function followPlugins(): () => void {
	const read = () => void readShelf()
	read()
	window.addEventListener(REFRESH, read)
	const events = ['vellora:plugin:enable', 'vellora:plugin:disable', 'vellora:plugin:fault'] as const
	const stops = events.map((event) => onPush(event, read))
	return () => {
		window.removeEventListener(REFRESH, read)
		for (const stop of stops) stop()
	}
}

/** All plugins of this computer, undefined until they are known. */
export function usePlugins(): InstalledPlugin[] | undefined {
	useSyncExternalStore(pluginManager.subscribe, pluginManager.revision)
	const { manifests, enabledIds, trialIds, faults } = useShelf()
	return manifests?.map((manifest) => {
		const state = pluginManager.getState(manifest.id)
		const isOn = enabledIds.has(manifest.id) || state.loaded || state.lastError !== undefined
		const own = faults.filter(({ pluginId }) => pluginId === manifest.id)
		return { manifest, isOn, isTrial: trialIds.has(manifest.id), state, faults: own }
	})
}
