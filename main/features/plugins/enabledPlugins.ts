import type { PluginManifest } from '#shared'
import { changeJsonList, readJsonList } from '../../core/jsonList'
import { enabledPluginsFile } from '../../core/paths'
import { getPluginManifest, isPluginFolderId } from './manifest'

const isText = (entry: unknown): entry is string => typeof entry === 'string'

const readEnabledPluginIds = async (): Promise<string[]> => (await readJsonList(enabledPluginsFile)).filter(isText)

/** In the order in which they were enabled. */
export const listEnabledPluginIds = async (): Promise<string[]> =>
	(await readEnabledPluginIds()).filter(isPluginFolderId)

export const isPluginEnabled = async (id: string): Promise<boolean> => (await listEnabledPluginIds()).includes(id)

/** The enabled plugins that are there to be loaded. */
export async function listEnabledPlugins(): Promise<{ id: string; manifest: PluginManifest }[]> {
	const ids = await listEnabledPluginIds()
	const manifests = await Promise.all(ids.map(getPluginManifest))
	return ids.flatMap((id, index) => {
		const manifest = manifests[index]
		return manifest ? [{ id, manifest }] : []
	})
}

export const enablePluginId = (id: string): Promise<string[]> =>
	changeIds(id, (ids) => (ids.includes(id) ? ids : [...ids, id]))

export const disablePluginId = (id: string): Promise<string[]> =>
	changeIds(id, (ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : ids))

/** Answers the list after the change. An id that can't be a plugin's changes nothing. */
const changeIds = (id: string, change: (ids: string[]) => string[]): Promise<string[]> =>
	changeJsonList(enabledPluginsFile, async (stored, write) => {
		const ids = stored.filter(isText)
		const changed = isPluginFolderId(id) ? change(ids) : ids
		if (changed !== ids) await write(changed)
		return changed
	})
