import { realpathSync, statSync } from 'node:fs'
import { createRequire } from 'node:module'
import { sep } from 'node:path'
import { pluginDirFor } from './manifest'
import { runPluginCode } from './runPluginCode'

const require = createRequire(import.meta.url)

/**
 * The modification time and size of each loaded module's file, by path. They tell whether the file has changed since.
 */
const stamps = new Map<string, string>()

function stampOf(path: string): string {
	const info = statSync(path, { throwIfNoEntry: false })
	return info ? `${info.mtimeMs}:${info.size}` : ''
}

function loadedModulesOf(id: string): string[] {
	try {
		const folder = realpathSync(pluginDirFor(id)) + sep
		return Object.keys(require.cache).filter((path) => path.startsWith(folder))
	} catch {
		return []
	}
}

/** Removes the plugin's modules from the cache, so that their files are read again when they are next needed. */
export function forgetModulesOf(id: string): void {
	for (const path of loadedModulesOf(id)) {
		delete require.cache[path]
		stamps.delete(path)
	}
}

/**
 * Loads a CommonJS module of a plugin into this process. If a file that was loaded for this plugin has changed, none is
 * taken from the cache.
 */
export function requireFresh(id: string, path: string): unknown {
	if (loadedModulesOf(id).some((loaded) => stamps.get(loaded) !== stampOf(loaded))) forgetModulesOf(id)
	const exported: unknown = runPluginCode(id, () => require(path))
	for (const loaded of loadedModulesOf(id)) if (!stamps.has(loaded)) stamps.set(loaded, stampOf(loaded))
	return exported
}
