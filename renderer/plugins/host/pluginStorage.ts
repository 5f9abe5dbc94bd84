import { ipcClient } from '../../core/ipcClient'

export interface DocumentStore {
	/** Null when nothing is stored. */
	load(): Promise<unknown>
	save(data: unknown): Promise<void>
}

/** The plugin's stored data. `registerStore` opens a further store, which has data of its own. */
export interface PluginStorage extends DocumentStore {
	registerStore(storeId: string): DocumentStore
}

export const pluginStorage = (pluginId: string): PluginStorage => ({
	load: async () => (await ipcClient.plugins.dataGet.invoke(pluginId)) ?? null,
	async save(data) {
		await ipcClient.plugins.dataSet.invoke({ pluginId, data })
	},
	registerStore: (storeId) => ({
		load: async () => (await ipcClient.plugins.storeGet.invoke({ pluginId, storeId })) ?? null,
		async save(data) {
			await ipcClient.plugins.storeSet.invoke({ pluginId, storeId, data })
		},
	}),
})
