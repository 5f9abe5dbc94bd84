import { existsSync } from 'node:fs'
import type { PluginManifest } from '#shared'
import { dialogs } from '../../../core/desktop'
import { assertPluginAppVersion, assertPluginDependencies, assertPluginIntegrity } from '../enableChecks'
import { isPluginFolderId, pluginDirFor, readPluginManifest } from '../manifest'
import { placePlugin } from '../pluginChanges'

/** Has the user pick a folder on this computer. Nothing is written before all checks have passed. */
export async function installPluginFromFolder(
	title: string,
): Promise<{ canceled: true } | { success: true; manifest: PluginManifest }> {
	const [folder] = await dialogs().open({ title, folder: true })
	if (!folder) return { canceled: true }
	const manifest = await readPluginManifest(folder)
	if (!manifest || !isPluginFolderId(manifest.id)) {
		throw new Error(
			'Selected directory does not contain a valid manifest.json (needs id/name/version plus main or theme.files)',
		)
	}
	assertPluginAppVersion(manifest)
	await assertPluginIntegrity(folder, manifest)
	await assertPluginDependencies(manifest)
	const target = pluginDirFor(manifest.id)
	if (existsSync(target)) {
		throw new Error(`Plugin "${manifest.id}" is already installed (${target}). Uninstall first to reinstall.`)
	}
	return { success: true, manifest: await placePlugin(manifest, folder) }
}
