import type { PluginManifest } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import type { PluginStorage } from './pluginStorage'

/** Brings what a plugin has stored from one version to the next. */
export interface PluginMigration {
	from: string
	to: string
	migrate(step: { storage: KeyedStorage; fromVersion: string; toVersion: string }): unknown
}

/** The plugin's stored data, which a migration reads and changes key by key. */
interface KeyedStorage {
	get(key: string): Promise<unknown>
	set(key: string, value: unknown): Promise<void>
	delete(key: string): Promise<void>
	clear(): Promise<void>
}

function keyedStorage({ load, save }: PluginStorage): KeyedStorage {
	const read = async (): Promise<Record<string, unknown>> => ({ ...Object(await load()) })
	return {
		get: async (key) => (await read())[key],
		set: async (key, value) => save({ ...(await read()), [key]: value }),
		async delete(key) {
			const { [key]: _, ...left } = await read()
			await save(left)
		},
		clear: () => save({}),
	}
}

/** Below zero when the first is the older one. A version such as 1.2.0-beta.1 counts as 1.2.0. */
function compareParts(first: string, second: string): number {
	const parts = (version: string) =>
		version
			.replace(/-.*/, '')
			.split('.')
			.map((part) => Number.parseInt(part, 10) || 0)
	const [one, other] = [parts(first), parts(second)]
	for (let index = 0; index < Math.max(one.length, other.length); index++) {
		const difference = (one[index] ?? 0) - (other[index] ?? 0)
		if (difference !== 0) return difference
	}
	return 0
}

/**
 * Migrates what the plugin has stored. Several windows may load the plugin at the same time and share its data, so
 * the first one migrates and the others wait.
 */
export async function migratePlugin(
	{ id, version }: Pick<PluginManifest, 'id' | 'version'>,
	storage: PluginStorage,
	migrations: readonly PluginMigration[] = [],
): Promise<void> {
	await navigator.locks.request(`vellora-plugin-data:${id}`, async () => {
		const stored = (await ipcClient.plugins.migrationVersionGet.invoke(id)) ?? '0.0.0'
		for (const migration of migrations) {
			const { from, to } = migration
			if (compareParts(from, stored) < 0 || compareParts(from, version) >= 0) continue
			await migration.migrate({ storage: keyedStorage(storage), fromVersion: from, toVersion: to })
		}
		if (stored !== version) await ipcClient.plugins.migrationVersionSet.invoke({ pluginId: id, version })
	})
}
