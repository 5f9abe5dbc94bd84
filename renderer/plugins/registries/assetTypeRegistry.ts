/*
 * Keeps asset types and their providers in two maps and tells subscribers after each registration.
 * Entities aren't cached: each collecting call runs the providers again.
 */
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

/**
 * A missing provider, one that throws and one that returns no array, such as a promise, all count
 * as empty, so `collectAll` still gets the entities of the others.
 */
function collect(provide: Provide | undefined): PluginEntity[] {
	try {
		const entities = provide?.()
		return Array.isArray(entities) ? entities : []
	} catch {
		return []
	}
}

/** Kinds of assets that plugins bring, and who lists the assets of each. Both last as long as the page. */
export const assetTypeRegistry = {
	registerType(type: PluginAssetType): void {
		types.set(type.type, type)
		changes.tell()
	},
	listTypes: () => [...types.values()],
	registerEntityProvider(type: string, provide: Provide): void {
		providers.set(type, provide)
		changes.tell()
	},
	listEntityProviders: () => [...providers].map(([type, provide]) => ({ type, provide })),
	collectEntities: (type: string) => collect(providers.get(type)),
	// `type` comes last in the spread, so the registered type wins over one in the entity.
	collectAll: () =>
		[...providers].flatMap(([type, provide]) => collect(provide).map((entity) => ({ ...entity, type }))),
	subscribe: changes.subscribe,
}
