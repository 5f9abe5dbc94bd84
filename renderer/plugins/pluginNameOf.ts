import { pluginManager } from './host/PluginManager'

/** The name of a plugin. `id` is the plugin's own id, or that of something that it has registered. */
export function pluginNameOf(id = ''): string {
	const pluginId = id.split(':')[0] || id
	return pluginManager.getState(pluginId).manifest?.name ?? pluginId
}
