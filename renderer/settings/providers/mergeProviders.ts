import {
	type AiTask,
	contributedModels,
	type PluginProviderContribution,
	type ProviderModel,
	type ProviderView,
} from '#shared'
import { type ModelEntry, ProviderCatalog, type ProviderEntry } from '../catalog'

/** The app can't make anything with this web site, so it isn't listed. */
const isIdle = ({ type }: { type: string }) => type === 'chatgpt-web'

/**
 * The app has no adapter for `azure-openai`. A stored provider of this type is still listed, so that the user can
 * remove it.
 */
const isServed = ({ type }: { type: string }) => type !== 'azure-openai'

/** The providers of the catalog that are listed even if nothing is stored of them. */
const FRESH_ENTRIES = ProviderCatalog.filter((row) => isServed(row) && !isIdle(row))

export const modelEntryFromRecord = ({ modelId, ...model }: ProviderModel): ModelEntry => ({ id: modelId, ...model })

export const modelEntryToRecord = ({ id, caps = [], enabled, ...model }: ModelEntry): ProviderModel => ({
	modelId: id,
	caps,
	...model,
	enabled: enabled !== false,
})

/** The providers of `FRESH_ENTRIES` with what is stored of them, then the other stored ones, then those of plugins. */
export function mergeProviderList(
	stored: ProviderView[],
	tasksByVendor: Partial<Record<string, AiTask[]>> = {},
	contributions: PluginProviderContribution[] = [],
): ProviderEntry[] {
	const others = new Map(stored.filter((provider) => !isIdle(provider)).map((own) => [own.id, own]))
	const offered = FRESH_ENTRIES.map((row) => {
		const own = others.get(row.id)
		others.delete(row.id)
		return own ? mergeCatalogProvider(row, own) : row
	})
	const added = [...others.values()].map((own) => {
		const contribution = contributions.find(({ type }) => type === own.type)
		return { ...customProviderEntry(own), requiresKey: contribution && contribution.requiresKey === true }
	})
	const entries = [...offered, ...added]
	for (const contribution of contributions) {
		const vendor = contribution.type
		if (!entries.some(({ id, type }) => id === vendor || type === vendor))
			entries.push(pluginProviderEntry(contribution))
	}
	return entries.map((entry) => ({ ...entry, tasks: tasksByVendor[entry.type] ?? [] }))
}

const mergeCatalogProvider = (row: ProviderEntry, own: ProviderView): ProviderEntry => ({
	...row,
	name: own.name || row.name,
	apiHost: own.apiHost || row.apiHost,
	anthropicApiHost: own.anthropicApiHost ?? row.anthropicApiHost,
	apiVersion: own.apiVersion,
	extraHeaders: own.extraHeaders,
	models: own.models.map(modelEntryFromRecord),
	enabled: own.enabled,
	hasKey: own.hasKey,
	obstacle: own.obstacle,
	isDefault: own.isDefault,
})

const customProviderEntry = (own: ProviderView): ProviderEntry => ({
	id: own.id,
	name: own.name,
	type: own.type,
	apiKey: '',
	apiHost: own.apiHost ?? '',
	anthropicApiHost: own.anthropicApiHost,
	apiVersion: own.apiVersion,
	extraHeaders: own.extraHeaders,
	models: own.models.map(modelEntryFromRecord),
	enabled: own.enabled,
	isSystem: false,
	...customTile(own.name),
	hasKey: own.hasKey,
	obstacle: own.obstacle,
	isDefault: own.isDefault,
})

function pluginProviderEntry(contribution: PluginProviderContribution): ProviderEntry {
	const { pluginId, type, keyLabel, requiresKey, hasKey } = contribution
	return {
		id: type,
		name: type,
		type,
		pluginId,
		keyLabel,
		requiresKey: requiresKey === true,
		apiKey: '',
		apiHost: '',
		models: contributedModels(contribution).map(modelEntryFromRecord),
		enabled: true,
		isSystem: false,
		...customTile(type),
		hasKey,
		isDefault: false,
	}
}

export const customTile = (name: string) => ({ logo: name.slice(0, 2).toUpperCase(), color: '#888888' })

/** The provider as it is stored. An empty key or host keeps the stored one. */
export const toUpsertPayload = (provider: ProviderEntry, apiKey: string) => ({
	id: provider.id,
	type: provider.type,
	name: provider.name,
	apiKey: apiKey || undefined,
	apiHost: provider.apiHost || undefined,
	anthropicApiHost: provider.anthropicApiHost,
	apiVersion: provider.apiVersion,
	extraHeaders: provider.extraHeaders,
	enabled: provider.enabled,
	isDefault: provider.isDefault,
	models: provider.models.map(modelEntryToRecord),
})
