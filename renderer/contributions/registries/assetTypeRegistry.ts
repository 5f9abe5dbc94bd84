import { createChanges } from './createChanges'

export interface PluginAssetType {
	type: string
	name?: string
}

export interface PluginEntity {
	id: string
	name?: string
}

type Provide = () => PluginEntity[]

const types = new Map<string, PluginAssetType>()
const providers = new Map<string, Provide>()
const changes = createChanges()

function collect(provide: Provide | undefined): PluginEntity[] {
	try {
		const entities = provide?.()
		return Array.isArray(entities) ? entities : []
	} catch {
		return []
	}
}

/** The returned function takes the entry back, unless another one has its place by then. */
function keep<Entry>(kept: Map<string, Entry>, type: string, entry: Entry): () => void {
	kept.set(type, entry)
	changes.tell()
	return () => {
		if (kept.get(type) !== entry) return
		kept.delete(type)
		changes.tell()
	}
}

/** Kinds of assets that plugins bring, and who lists the assets of each. */
export const assetTypeRegistry = {
	registerType: (type: PluginAssetType) => keep(types, type.type, type),
	listTypes: () => [...types.values()],
	registerEntityProvider: (type: string, provide: Provide) => keep(providers, type, provide),
	listEntityProviders: () => [...providers].map(([type, provide]) => ({ type, provide })),
	collectEntities: (type: string) => collect(providers.get(type)),
	collectAll: () =>
		[...providers].flatMap(([type, provide]) => collect(provide).map((entity) => ({ ...entity, type }))),
	subscribe: changes.subscribe,
	/** Another number after each change. */
	revision: changes.revision,
}
