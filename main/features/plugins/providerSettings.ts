import { type ProviderContext, tasksOf } from '#ai'
import type { AiTask } from '#shared'
import { readPluginData } from './pluginData'
import { getPluginSecret } from './pluginSecrets'

/** By plugin, the vendor types that it has brought. */
const vendorsOf = new Map<string, ReadonlySet<string>>()

export const setVendorsOf = (pluginId: string, types: string[]): void => void vendorsOf.set(pluginId, new Set(types))

/** The vendor of a plugin that can do the task, if there is one. It has one model, of its own name. */
export const pluginVendorFor = (task: AiTask): string | undefined =>
	[...vendorsOf.values()].flatMap((types) => [...types]).find((type) => tasksOf(type).includes(task))

/** A vendor that a plugin has brought reads what its user has set there. */
export function withPluginSettings(context: ProviderContext): ProviderContext {
	const [pluginId] = [...vendorsOf].find(([, types]) => types.has(context.type)) ?? []
	if (pluginId === undefined) return context
	const readSecrets = new Set<string>()
	return {
		...context,
		settings: {
			readSecrets,
			async get(key) {
				const data = await readPluginData(pluginId)
				const isRecord = typeof data === 'object' && data !== null && !Array.isArray(data)
				return isRecord && Object.hasOwn(data, key) ? (data as Record<string, unknown>)[key] : undefined
			},
			async getSecret(key) {
				const secret = await getPluginSecret(pluginId, key)
				if (secret) readSecrets.add(secret)
				return secret
			},
		},
	}
}
