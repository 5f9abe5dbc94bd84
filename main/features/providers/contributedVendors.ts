import { type ProviderContext, tasksOf } from '#ai'
import type { AiTask, PluginProviderContribution } from '#shared'
import { pluginProviderKeyPresence } from './pluginKeys'

/** What a plugin has brought. Whoever loads plugins says it here, as vendors are asked for far below them. */
interface PluginVendors {
	vendors: Omit<PluginProviderContribution, 'pluginId' | 'hasKey'>[]
	/** What its user has set there. */
	openSettings(): ProviderContext['settings']
}

const byPlugin = new Map<string, PluginVendors>()

export const setPluginVendors = (pluginId: string, vendors: PluginVendors): void => void byPlugin.set(pluginId, vendors)

export const removePluginVendors = (pluginId: string): void => void byPlugin.delete(pluginId)

/** Nothing is known of a vendor that no plugin brings at the moment. */
export const pluginVendorNeedsKey = (type: string): boolean =>
	[...byPlugin.values()].some(({ vendors }) => vendors.some((vendor) => vendor.type === type && vendor.requiresKey))

/** The vendor of a plugin that can do the task, if there is one. It has one model, of its own name. */
export const pluginVendorFor = (task: AiTask): string | undefined =>
	[...byPlugin.values()].flatMap(({ vendors }) => vendors).find(({ type }) => tasksOf(type).includes(task))?.type

/** A vendor that a plugin has brought reads what its user has set there. */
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
