import { setTimeout as pause } from 'node:timers/promises'
import { desktop } from '../../core/desktop'
import { broadcast } from '../../ipc/push'

const UNLOAD_TIMEOUT_MS = 2000

/** The pages that run plugins. */
const hosts = new Set<number>()

/** The plugins that are being unloaded, each with a function that is told which pages have unloaded it. */
const unloading = new Map<string, (pageId: number) => void>()

/** Registers a page that runs plugins, so that `unloadEverywhere` waits for it. A closed page is removed. */
export function addPluginHost(pageId: number): void {
	if (hosts.has(pageId)) return
	hosts.add(pageId)
	desktop()
		.windowOf(pageId)
		?.once('closed', () => {
			hosts.delete(pageId)
			for (const leave of unloading.values()) leave(pageId)
		})
}

/** Whether the plugin is being unloaded. Its `onunload` may still save data then. */
export const isPluginUnloading = (id: string): boolean => unloading.has(id)

export const pageHasUnloaded = (pageId: number, pluginId: string): void => unloading.get(pluginId)?.(pageId)

/** Has every window unload the plugin, and resolves when all have, or have taken too long. */
export async function unloadEverywhere(id: string): Promise<void> {
	const left = new Set(hosts)
	const allDone = new Promise<void>((resolve) => {
		unloading.set(id, (pageId) => {
			left.delete(pageId)
			if (left.size === 0) resolve()
		})
	})
	broadcast('vellora:plugin:disable', id)
	if (left.size > 0) await Promise.race([allDone, pause(UNLOAD_TIMEOUT_MS, undefined, { ref: false })])
	unloading.delete(id)
}
