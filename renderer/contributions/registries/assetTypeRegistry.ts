import { tellPluginFault } from '../pluginFaults'
import { createChanges } from './createChanges'

export interface PluginAssetType {
	type: string
	name?: string
}

export interface PluginEntity {
	id: string
	name?: string
}

interface Provider {
	pluginId: string
	provide(): PluginEntity[]
}

const types = new Map<string, PluginAssetType>()
const providers = new Map<string, Provider>()
const changes = createChanges()

function collect(type: string): PluginEntity[] {
	const provider = providers.get(type)
	if (!provider) return []
	try {
		const entities = provider.provide()
		if (!Array.isArray(entities)) throw new TypeError('It answers no list')
		return entities
	} catch (error) {
		tellPluginFault(provider.pluginId, `The provider of "${type}" failed`, error)
		return []
	}
}

/** Registers an entry. The returned function removes the entry, unless another one has replaced it. */
function keep<Entry>(kept: Map<string, Entry>, type: string, entry: Entry): () => void {
	kept.set(type, entry)
	changes.tell()
	return () => {
		if (kept.get(type) !== entry) return
		kept.delete(type)
		changes.tell()
	}
}

/** The kinds of assets that plugins add, and the functions that list the assets of each kind. */
export const assetTypeRegistry = {
	registerType: (type: PluginAssetType) => keep(types, type.type, type),
	listTypes: () => [...types.values()],
	registerEntityProvider: (pluginId: string, type: string, provide: Provider['provide']) =>
		keep(providers, type, { pluginId, provide }),
	listEntityProviders: () => [...providers].map(([type, { provide }]) => ({ type, provide })),
	collectEntities: collect,
	collectAll: () => [...providers.keys()].flatMap((type) => collect(type).map((entity) => ({ ...entity, type }))),
	subscribe: changes.subscribe,
	/** Another number after each change. */
	revision: changes.revision,
}
