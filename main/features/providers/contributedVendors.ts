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

let isPluginAwaited = async (): Promise<boolean> => false

export const setPluginAwaited = (isAwaited: () => Promise<boolean>): void => {
	isPluginAwaited = isAwaited
}

/** Is a plugin switched on that has not been loaded yet, and could bring vendors? */
export const mayVendorsCome = (): Promise<boolean> => isPluginAwaited()

/** Nothing is known of a vendor that no plugin brings at the moment. */
export const pluginVendorNeedsKey = (type: string): boolean =>
	[...byPlugin.values()].some(({ vendors }) => vendors.some((vendor) => vendor.type === type && vendor.requiresKey))

/** It can't be asked until people have given it a key. */
export const pluginVendorLacksKey = async (type: string): Promise<boolean> =>
	pluginVendorNeedsKey(type) && !Object.hasOwn(await pluginProviderKeyPresence(), type)

/**
 * The vendor of a plugin that can do the task, if there is one, most of all one that lacks no key. It has one model, of its
 * own name.
 */
export async function findPluginVendor(task: AiTask, except: readonly string[]): Promise<string | undefined> {
	const vendors = [...byPlugin.values()].flatMap(({ vendors }) => vendors.map(({ type }) => type))
	const able = vendors.filter((type) => tasksOf(type).includes(task) && !except.includes(type))
	for (const type of able) if (!(await pluginVendorLacksKey(type))) return type
	return able[0]
}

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
