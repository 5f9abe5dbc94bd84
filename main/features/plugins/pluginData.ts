import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { isValidPluginId } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { pluginDataDir } from '../../core/paths'
import { broadcast } from '../../ipc/push'
import { isPluginFolderId } from './manifest'

/** The store that remembers up to which version the plugin's data was migrated. */
const MIGRATION_VERSION_STORE = '__host.migration-version'

const documentOf = (id: string) => join(pluginDataDir, `${id}.json`)
const storesOf = (id: string) => join(pluginDataDir, id)
const storeOf = (id: string, storeId: string) => join(storesOf(id), `${storeId}.json`)

const isStore = (id: string, storeId: string): boolean => isPluginFolderId(id) && isValidPluginId(storeId)

/** Waits until everything that was saved before is in the file, then reads it. */
const readInTurn = (path: string): Promise<unknown> => queueFileTask(path, () => readJsonValue(path))

/** The plugin's own document; null when it has none. */
export const readPluginData = async (id: string): Promise<unknown> =>
	isPluginFolderId(id) ? await readInTurn(documentOf(id)) : null

export async function writePluginData(id: string, data: unknown): Promise<void> {
	if (!isPluginFolderId(id)) return
	await writeJsonFile(documentOf(id), data ?? null)
	broadcast('vellora:plugin:data-changed', { pluginId: id, storeId: 'default' })
}

/** One of the documents that the plugin keeps under names of its own. */
export const readPluginStore = async (id: string, storeId: string): Promise<unknown> =>
	isStore(id, storeId) ? await readInTurn(storeOf(id, storeId)) : null

export async function writePluginStore(id: string, storeId: string, data: unknown): Promise<void> {
	if (!isStore(id, storeId)) return
	await writeJsonFile(storeOf(id, storeId), data ?? null)
	broadcast('vellora:plugin:data-changed', { pluginId: id, storeId })
}

export async function readPluginMigrationVersion(id: string): Promise<string | undefined> {
	const version = await readPluginStore(id, MIGRATION_VERSION_STORE)
	return typeof version === 'string' ? version : undefined
}

export const writePluginMigrationVersion = (id: string, version: string): Promise<void> =>
	writePluginStore(id, MIGRATION_VERSION_STORE, version)

/** Deletes the plugin's own document and its stores, but not its secrets. */
export async function deletePluginData(id: string): Promise<void> {
	if (!isPluginFolderId(id)) return
	await queueFileTask(documentOf(id), () => rm(documentOf(id), { force: true }))
	await rm(storesOf(id), { recursive: true, force: true })
}
