import { Failure, meetsMinVersion, type PluginManifest, reason, whyOf, withDetail } from '#shared'
import { appVersion } from '../../core/appVersion'
import { IpcError } from '../../core/errors'
import { listEnabledPlugins } from './enabledPlugins'
import { verifyPluginIntegrity } from './integrity'
import { loadPluginThemeFiles } from './themes/loadPluginThemeFiles'

export function assertPluginAppVersion({ name, minAppVersion }: PluginManifest): void {
	if (meetsMinVersion(appVersion, minAppVersion)) return
	throw new Failure(reason('pluginNeedsApp', { name, wanted: minAppVersion!, current: appVersion }))
}

export async function assertPluginIntegrity(folder: string, manifest: PluginManifest): Promise<void> {
	if (await verifyPluginIntegrity(folder, manifest)) return
	throw new IpcError('PLUGIN_INTEGRITY_MISMATCH', reason('pluginChanged', { name: manifest.name }))
}

/** Only for a plugin that is being installed. If a theme breaks later, the rest of the plugin still runs. */
export async function assertPluginThemes(folder: string, manifest: PluginManifest): Promise<void> {
	await loadPluginThemeFiles(folder, manifest).catch((error) => {
		throw new IpcError('VALIDATION_FAILED', withDetail(reason('themeRefused'), whyOf(error)))
	})
}

interface UnmetDependency {
	id: string
	/** The lowest version that will do. */
	requested: string
	/** Set if the plugin is enabled, but too old. */
	installedVersion?: string
}

function findUnmetDependencies(
	{ dependencies = {} }: PluginManifest,
	enabledVersions: ReadonlyMap<string, string>,
): UnmetDependency[] {
	return Object.entries(dependencies).flatMap(([id, requested]) => {
		const installedVersion = enabledVersions.get(id)
		if (installedVersion === undefined) return [{ id, requested }]
		return meetsMinVersion(installedVersion, requested) ? [] : [{ id, requested, installedVersion }]
	})
}

/** The first plugin that this one needs and that isn't enabled, or is too old. */
export async function firstUnmetDependency(manifest: PluginManifest): Promise<UnmetDependency | undefined> {
	const enabled = await listEnabledPlugins()
	return findUnmetDependencies(manifest, new Map(enabled.map(({ id, manifest }) => [id, manifest.version])))[0]
}

export async function assertPluginDependencies(manifest: PluginManifest): Promise<void> {
	const unmet = await firstUnmetDependency(manifest)
	if (!unmet) return
	const gaps = { name: manifest.name, other: unmet.id, wanted: unmet.requested }
	const { installedVersion: installed } = unmet
	const why = installed ? reason('pluginNeedsNewerPlugin', { ...gaps, installed }) : reason('pluginNeedsPlugin', gaps)
	throw new IpcError('PLUGIN_DEPENDENCY_MISSING', why)
}
