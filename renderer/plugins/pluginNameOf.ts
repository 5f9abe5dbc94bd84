import { pluginManager } from './host/PluginManager'

/** What people know a plugin by, from its id or that of something it has registered. */
export function pluginNameOf(id = ''): string {
	const pluginId = id.split(':')[0] || id
	return pluginManager.getState(pluginId).manifest?.name ?? pluginId
}
