import { resolve, sep } from 'node:path'
import { IpcError } from '../../core/errors'
import { assetsDir, pluginsDir } from '../../core/paths'
import { pickedRootsOf } from '../storage/pickedRoots'
import { isPluginEnabled } from './enabledPlugins'
import { getPluginManifest, pluginDirFor } from './manifest'
import { isPluginUnloading } from './unloading'

/**
 * Throws unless the plugin is enabled or just being unloaded. The checks in this file can't stop a malicious plugin,
 * because plugins run in the app's own pages, which may call any procedure.
 */
export async function assertPluginEnabled(id: string): Promise<void> {
	if (isPluginUnloading(id) || (await isPluginEnabled(id))) return
	throw new IpcError('PLUGIN_NOT_ENABLED', `plugin "${id}" is not enabled`)
}

export async function assertTrustedPlugin(id: string): Promise<void> {
	await assertPluginEnabled(id)
	const manifest = await getPluginManifest(id)
	if (!manifest) throw new IpcError('PLUGIN_NOT_ENABLED', `plugin "${id}" has no manifest`)
	if (manifest.trust !== 'trusted') throw new IpcError('PLUGIN_NOT_TRUSTED', `plugin "${id}" is not trusted`)
}

const liesIn = (root: string, path: string): boolean =>
	path === root || path.startsWith(root.endsWith(sep) ? root : root + sep)

/**
 * Trusted plugins may read and write in the plugins folder, in the assets folder, and in the folders of the files that
 * the user has last picked in this window to upload them to a bucket.
 */
export function resolvePluginFsPath(pageId: number, path: string): string {
	const resolved = resolve(path)
	if ([pluginsDir, assetsDir, ...pickedRootsOf(pageId)].some((root) => liesIn(root, resolved))) {
		return resolved
	}
	throw new IpcError('PATH_NOT_ALLOWED', `path "${path}" resolves outside the allowed plugin fs roots`)
}

export function resolvePluginModulePath(id: string, path: string): string {
	const folder = pluginDirFor(id)
	const resolved = resolve(folder, path)
	if (liesIn(folder, resolved)) return resolved
	throw new IpcError('PATH_NOT_ALLOWED', `module "${path}" escapes plugin "${id}" dir`)
}

export function resolvePluginEntryPath(id: string, entry: string): string {
	const folder = pluginDirFor(id)
	const resolved = resolve(folder, entry)
	if (liesIn(folder, resolved)) return resolved
	throw new IpcError('PATH_NOT_ALLOWED', `plugin "${id}" entry "${entry}" escapes the plugin dir`)
}
