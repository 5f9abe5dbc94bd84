/*
 * Reads the manifest in the picked folder, checks the plugin where it lies, and hands manifest and
 * folder to `placePlugin`. Closing the folder dialog and declining to replace a version both give
 * `canceled`, while a failed check throws.
 */
import { Failure, type PluginManifest, reason, withDetail } from '#shared'
import { dialogs } from '../../../core/desktop'
import { wording } from '../../../core/wording'
import {
	assertPluginAppVersion,
	assertPluginDependencies,
	assertPluginIntegrity,
	assertPluginThemes,
} from '../enableChecks'
import { getPluginManifest, isPluginFolderId, manifestFaultIn, readPluginManifest } from '../manifest'
import { placePlugin } from '../pluginChanges'
import { ask, oneShortLine } from './confirmInstall'

/**
 * Installs a plugin from a folder that the user picks. Nothing is written before all checks have passed, and an
 * installed version is replaced only if the user agrees.
 */
export async function installPluginFromFolder(
	title: string,
): Promise<{ canceled: true } | { success: true; manifest: PluginManifest }> {
	const [folder] = await dialogs().open({ title, folder: true })
	if (!folder) return { canceled: true }
	const manifest = await readPluginManifest(folder)
	// A manifest can be readable and still have an id that can't name a folder. The error adds
	// what `manifestFaultIn` finds.
	if (!manifest || !isPluginFolderId(manifest.id))
		throw new Failure(withDetail(reason('noPluginFolder'), await manifestFaultIn(folder)))
	assertPluginAppVersion(manifest)
	await assertPluginIntegrity(folder, manifest)
	await assertPluginThemes(folder, manifest)
	await assertPluginDependencies(manifest)
	// Asked only after the checks, so nobody agrees to a replacement that would then be refused. A
	// new plugin has no former manifest and needs no question.
	const former = await getPluginManifest(manifest.id)
	if (former && !(await confirmReplacing(former, manifest))) return { canceled: true }
	return { success: true, manifest: await placePlugin(manifest, folder) }
}

async function confirmReplacing(former: PluginManifest, { name, version }: PluginManifest): Promise<boolean> {
	const say = await wording()
	// Both names come from manifests, so both are cut to one short line, such as `Painter v1.0.0`.
	const [old, chosen] = [former, { name, version }].map(
		(plugin) => `${oneShortLine(plugin.name)} v${oneShortLine(plugin.version)}`,
	)
	return await ask({
		title: say('安装插件', 'Install plugin'),
		message: say(
			`用所选文件夹中的 ${chosen} 替换已安装的 ${old}？`,
			`Replace the installed ${old} by ${chosen} from the folder?`,
		),
		details: [say('它的数据和密钥会保留。', 'Its data and keys stay.')],
		accept: say('替换', 'Replace'),
	})
}
