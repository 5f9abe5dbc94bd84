import { type ProviderContext, tasksOf } from '#ai'
import type { AiTask, PluginProviderContribution } from '#shared'
import { pluginProviderKeyPresence } from './pluginKeys'

/** The vendors that a plugin adds. The feature that loads plugins sets them, because this one can't import it. */
interface PluginVendors {
	vendors: Omit<PluginProviderContribution, 'pluginId' | 'hasKey'>[]
	/** The settings that the user has made for the plugin. */
	openSettings(): ProviderContext['settings']
}

const byPlugin = new Map<string, PluginVendors>()

export const setPluginVendors = (pluginId: string, vendors: PluginVendors): void => void byPlugin.set(pluginId, vendors)

export const removePluginVendors = (pluginId: string): void => void byPlugin.delete(pluginId)

let isPluginAwaited = async (): Promise<boolean> => false

export const setPluginAwaited = (isAwaited: () => Promise<boolean>): void => {
	isPluginAwaited = isAwaited
}

/** Is a plugin switched on that has not been loaded yet, and could bring vendors? */
export const mayVendorsCome = (): Promise<boolean> => isPluginAwaited()

/** Whether a plugin's vendor needs a key. `false` if the plugin isn't loaded, because only the plugin knows. */
export const pluginVendorNeedsKey = (type: string): boolean =>
	[...byPlugin.values()].some(({ vendors }) => vendors.some((vendor) => vendor.type === type && vendor.requiresKey))

/** Whether a plugin's vendor can't be asked yet, because the user hasn't entered the key that it needs. */
export const pluginVendorLacksKey = async (type: string): Promise<boolean> =>
	pluginVendorNeedsKey(type) && !Object.hasOwn(await pluginProviderKeyPresence(), type)

/**
 * The type of a plugin's vendor that can do the task, if possible one that doesn't lack its key. The type also serves
 * as the id of the vendor's model.
 */
export async function findPluginVendor(task: AiTask, except: readonly string[]): Promise<string | undefined> {
	const vendors = [...byPlugin.values()].flatMap(({ vendors }) => vendors.map(({ type }) => type))
	const able = vendors.filter((type) => tasksOf(type).includes(task) && !except.includes(type))
	for (const type of able) if (!(await pluginVendorLacksKey(type))) return type
	return able[0]
}

/** Adds the plugin's settings if the vendor comes from a plugin, because its adapter may read them. */
export function withPluginSettings(context: ProviderContext): ProviderContext {
	const plugin = [...byPlugin.values()].find(({ vendors }) => vendors.some(({ type }) => type === context.type))
	return plugin ? { ...context, settings: plugin.openSettings() } : context
}

export async function listProviderContributions(): Promise<PluginProviderContribution[]> {
	const hasKey = await pluginProviderKeyPresence()
	return [...byPlugin].flatMap(([pluginId, { vendors }]) =>
		vendors.map((vendor) => ({ ...vendor, pluginId, hasKey: Object.hasOwn(hasKey, vendor.type) })),
	)
}
