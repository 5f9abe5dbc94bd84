import { currentModel } from '#ai'
import { type ModelRef, modelKey } from '#shared'
import { listProviders } from './store'

/** Returns a function that gives a model's current name at its vendor, or `undefined` if the model is gone for good. */
export async function modelNameLookup(): Promise<(model: ModelRef) => string | undefined> {
	const providers = new Map((await listProviders().catch(() => [])).map((provider) => [provider.id, provider]))
	/** The names found so far. Each is looked up only once, because boards have thousands of nodes. */
	const known = new Map<string, string | undefined>()
	return ({ providerId, modelId }) => {
		const provider = providers.get(providerId)
		if (!provider) return modelId
		const key = modelKey(providerId, modelId)
		if (!known.has(key)) known.set(key, currentModel(provider, modelId))
		return known.get(key)
	}
}
