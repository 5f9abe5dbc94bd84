import { Failure, type PluginManifest, reason } from '#shared'
import { dialogs } from '../../../core/desktop'
import {
	assertPluginAppVersion,
	assertPluginDependencies,
	assertPluginIntegrity,
	assertPluginThemes,
} from '../enableChecks'
import { isPluginFolderId, readPluginManifest } from '../manifest'
import { placePlugin } from '../pluginChanges'

/** Has the user pick a folder on this computer. Nothing is written before all checks have passed. */
export async function installPluginFromFolder(
	title: string,
): Promise<{ canceled: true } | { success: true; manifest: PluginManifest }> {
	const [folder] = await dialogs().open({ title, folder: true })
	if (!folder) return { canceled: true }
	const manifest = await readPluginManifest(folder)
	if (!manifest || !isPluginFolderId(manifest.id)) throw new Failure(reason('noPluginFolder'))
	assertPluginAppVersion(manifest)
	await assertPluginIntegrity(folder, manifest)
	await assertPluginThemes(folder, manifest)
	await assertPluginDependencies(manifest)
	return { success: true, manifest: await placePlugin(manifest, folder, 'pluginIsInstalled') }
}
