/*
 * Finds the enabled publishing plugin, imports its main module and hands out the adapters that it
 * exports. They are kept per plugin version, so later calls skip the import, and a failed import
 * is logged and gives an empty set.
 */
import { PUBLISH_PLUGIN_ID, type PublishAdapter } from '#shared'
import { importPluginModule } from '../../contributions/importPluginModule'
import { ipcClient } from '../../core/ipcClient'

type Adapters = Record<string, PublishAdapter>

let loaded: { version: string; adapters: Adapters } | undefined

/** The adapters for the platforms, by keys such as "douyin:video". Empty without an enabled publishing plugin. */
export async function loadPublishAdapters(): Promise<Adapters> {
	const enabled = await ipcClient.plugins.listEnabled.invoke()
	const manifest = enabled.map(({ manifest }) => manifest).find(({ id }) => id === PUBLISH_PLUGIN_ID)
	if (!manifest) return {}
	const { version, main = 'main.js' } = manifest
	if (loaded?.version === version) return loaded.adapters
	try {
		const { PLUGIN_ADAPTERS = {} } = await importPluginModule<{ PLUGIN_ADAPTERS?: Adapters }>(manifest, main)
		// An empty set isn't kept, so the next call imports again.
		if (Object.keys(PLUGIN_ADAPTERS).length > 0) loaded = { version, adapters: PLUGIN_ADAPTERS }
		return PLUGIN_ADAPTERS
	} catch (error) {
		console.error('[publishing] its plugin:', error)
		return {}
	}
}
