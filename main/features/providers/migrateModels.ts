import type { ModelCapability, ProviderModel } from '#shared'

const RENAMED_MODELS: Partial<Record<string, string>> = { 'agnes-video-v2.0': 'agnes-video-2.5' }

/** Models that earlier releases stored with wrong capabilities. */
const KNOWN_MODELS: Partial<Record<string, { caps: ModelCapability[]; name?: string }>> = {
	'agnes-video-2.5': { caps: ['Video'], name: 'Agnes-Video-2.5' },
	'agnes-video-2.5-flash': { caps: ['Video'] },
	'agnes-2.5-flash': { caps: ['Text', 'Image'] },
	'agnes-image-2.0-flash': { caps: ['Image'] },
	'agnes-image-2.1-flash': { caps: ['Image'] },
	'agnes-image-2.5-flash': { caps: ['Image'] },
}

/** Renames models that vendors have renamed, joins those that are one by now, and corrects what is known. */
export function migrateModels(models: ProviderModel[]): ProviderModel[] {
	const byId = new Map<string, ProviderModel>()
	for (const model of models) {
		const modelId = RENAMED_MODELS[model.modelId] ?? model.modelId
		const enabled = model.enabled || byId.get(modelId)?.enabled === true
		byId.set(modelId, { ...model, modelId, enabled })
	}
	return [...byId.values()].map(correctModel)
}

function correctModel(model: ProviderModel): ProviderModel {
	const known = KNOWN_MODELS[model.modelId]
	if (!known) return model
	const { maxOutputTokens: _tokens, maxRefImages: _images, ...kept } = model
	const name = known.name && /v2\.0/i.test(model.name ?? '') ? known.name : (model.name ?? known.name)
	return { ...kept, caps: [...known.caps], name }
}
