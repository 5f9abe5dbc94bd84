import type { PluginManifest } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { enabledPluginsFile } from '../../core/paths'
import { getPluginManifest, isPluginFolderId } from './manifest'

const isText = (entry: unknown): entry is string => typeof entry === 'string'

/**
 * The plugins that the user is trying out in the playground. They are disabled at the next start, so that an endless
 * loop in one of them can't block the app again.
 */
const enabledForThisRun = new Set<string>()

/** In the order in which they were enabled. Those that are only tried out come last. */
export async function listEnabledPluginIds(): Promise<string[]> {
	const lasting = (await readJsonList(enabledPluginsFile)).filter(isText)
	return [...new Set([...lasting, ...enabledForThisRun])].filter(isPluginFolderId)
}

export const isPluginEnabled = async (id: string): Promise<boolean> => (await listEnabledPluginIds()).includes(id)

interface EnabledPlugin {
	id: string
	manifest: PluginManifest
	/** Set if the plugin is enabled only until the app ends. */
	isTrial?: true
}

/** The enabled plugins that have a valid manifest. */
export async function listEnabledPlugins(): Promise<EnabledPlugin[]> {
	const ids = await listEnabledPluginIds()
	const manifests = await Promise.all(ids.map(getPluginManifest))
	return ids.flatMap((id, index) => {
		const manifest = manifests[index]
		return manifest ? [{ id, manifest, ...(enabledForThisRun.has(id) && { isTrial: true }) }] : []
	})
}

export async function enablePluginId(id: string): Promise<void> {
	await changeIds(id, (ids) => (ids.includes(id) ? ids : [...ids, id]))
	enabledForThisRun.delete(id)
}

export async function disablePluginId(id: string): Promise<void> {
	await forgetId(id)
	enabledForThisRun.delete(id)
}

/** Enables the plugin until the app ends. At the next start it is disabled, even if it was enabled before. */
export async function enablePluginIdForThisRun(id: string): Promise<void> {
	enabledForThisRun.add(id)
	await forgetId(id)
}

const forgetId = (id: string) => changeIds(id, (ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : ids))

/** Changes the stored list of enabled plugins. An id that no plugin can have is ignored. */
const changeIds = (id: string, change: (ids: string[]) => string[]): Promise<void> =>
	changeJsonList(enabledPluginsFile, async (stored, write) => {
		const ids = stored.filter(isText)
		const changed = isPluginFolderId(id) ? change(ids) : ids
		if (changed !== ids) await write(changed)
	})
