import { type Asked, currentModel, guessModelCapabilities, type ModelRecord, ownRecordOf, RECORDS } from '#ai'
import type { ProviderModel } from '#shared'
import type { ProviderRecord } from './providerRecord'

/** Models that earlier releases stored with wrong capabilities and limits. */
const STORED_WRONGLY = /^agnes-/

/**
 * Replaces models that the vendor has retired by their successors, and removes those without a successor. Lists each
 * model once.
 */
export function migrateModels(models: ProviderModel[], asked: Asked): ProviderModel[] {
	const known = new Map(ownRecordOf(asked)?.models.map((model) => [model.id, model]))
	const byId = new Map<string, ProviderModel>()
	for (const model of models) {
		const modelId = currentModel(asked, model.modelId)
		if (!modelId) continue
		const there = byId.get(modelId)
		const enabled = model.enabled || there?.enabled === true
		if (modelId === model.modelId && !STORED_WRONGLY.test(modelId)) byId.set(modelId, { ...model, enabled })
		else {
			const { name, caps } = known.get(modelId) ?? { caps: guessModelCapabilities(modelId) }
			byId.set(modelId, there ? { ...there, enabled } : { modelId, name, caps: [...caps], enabled })
		}
	}
	return [...byId.values()]
}

/**
 * The models that the app knows of the vendor. Empty if the provider has another id or address than the vendor's own,
 * and for a server on this computer, which only has the models that its user installed.
 */
function modelsOfVendor({ id, type, apiHost }: ProviderRecord): readonly ModelRecord[] {
	const record = ownRecordOf({ type, baseURL: apiHost })
	const isOffered = record && record === RECORDS[id] && !record.host?.startsWith('http://127.')
	return isOffered ? record.models : []
}

/** Adds the vendor's models that the user hasn't been offered yet: see `offeredModels`. */
export function withNewModels(provider: ProviderRecord): ProviderRecord {
	const models = modelsOfVendor(provider)
	const seen = new Set([...provider.offeredModels, ...provider.models.map(({ modelId }) => modelId)])
	const missing = models.filter(({ id }) => !seen.has(id))
	return {
		...provider,
		models: [
			...provider.models,
			...missing.map(({ id, name, caps }) => ({ modelId: id, name, caps: [...caps], enabled: true })),
		],
		offeredModels: [...new Set([...provider.offeredModels, ...models.map(({ id }) => id)])],
	}
}
