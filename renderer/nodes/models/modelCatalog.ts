import type { ModelCapability } from '#shared'
import { BUILT_IN_MODELS } from './builtInModels'
import { maxRefImagesFor } from './referenceCaps'

export interface CatalogModel {
	/** The vendor's own id. */
	id: string
	name: string
	caps: ModelCapability[]
	enabled: boolean
	maxRefImages?: number
}

export function catalogModel(
	id: string,
	name: string,
	caps: readonly ModelCapability[],
	vendorType?: string,
): CatalogModel {
	const maxRefImages = maxRefImagesFor(id, vendorType)
	return { id, name, caps: [...caps], enabled: true, ...(maxRefImages !== undefined && { maxRefImages }) }
}

/** The models that each provider starts with, in the order in which they are offered. */
export const MODEL_CATALOG: ReadonlyMap<string, readonly CatalogModel[]> = new Map(
	Object.entries(BUILT_IN_MODELS).map(([providerId, models]) => [
		providerId,
		models.map((model) => catalogModel(...model, providerId)),
	]),
)

/** Raise a provider's number when its list grows: people who have it stored then get the new models. */
const MODEL_SEEDS_VERSIONS = new Map([
	['gemini', 2],
	['doubao-web', 3],
	['yuanbao-web', 1],
	['qwen-web', 1],
])

export const modelSeedsVersionOf = (providerId: string): number | undefined => MODEL_SEEDS_VERSIONS.get(providerId)

/** Copies, free to be changed. */
export const catalogModelsOf = (providerId: string): CatalogModel[] =>
	(MODEL_CATALOG.get(providerId) ?? []).map((model) => ({ ...model, caps: [...model.caps] }))

/** The list with the catalog's further models at its end; the very same list when it has them all. */
export function mergeCatalogModels<Model extends { id: string }>(
	providerId: string,
	models: Model[],
): (Model | CatalogModel)[] {
	const known = new Set(models.map(({ id }) => id))
	const missing = catalogModelsOf(providerId).filter(({ id }) => !known.has(id))
	return missing.length > 0 ? [...models, ...missing] : models
}
