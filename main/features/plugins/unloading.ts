import { setTimeout as pause } from 'node:timers/promises'
import { desktop } from '../../core/desktop'
import { broadcast } from '../../ipc/push'

const UNLOAD_TIMEOUT_MS = 2000

/** The pages that run plugins. */
const hosts = new Set<number>()

/** The plugins that are being unloaded, each with what hears which pages are done. */
const unloading = new Map<string, (pageId: number) => void>()

/** A page that asks which plugins are enabled will run them, and tells when it has unloaded one. */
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

/** Its `onunload` may still be saving. */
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
