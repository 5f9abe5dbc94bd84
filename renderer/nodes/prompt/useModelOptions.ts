import { useEffect, useMemo } from 'react'
import { type AiTask, canMake, type ModelCapability, modelsFor, type ProviderView } from '#shared'
import { modelRecordOf } from '#vendors'
import { followRunners, type ModelKey, type ModelRef, modelKey, useRunners } from '../models'

export interface ModelOption extends ModelRef {
	key: ModelKey
	providerName: string
	label: string
}

interface ModelOptions {
	/** `undefined` until the providers are loaded. */
	options?: ModelOption[]
	/** A provider that has such a model and could be asked, but is switched off. */
	switchedOff?: string
	error?: string
	/** The model for this task that is used if none was chosen for the node. */
	routed?: ModelRef
}

/** The models that can be chosen for a capability, kept up to date with the settings. */
export function useModelOptions(capability: ModelCapability, task: AiTask): ModelOptions {
	const { providers, error, routes } = useRunners()
	const routed = routes[task]
	useEffect(() => followRunners(task), [task])

	return useMemo(() => {
		const capable = providers?.flatMap((provider) => {
			const models = modelsFor(provider, task, capability)
			return models.length > 0 ? [{ ...provider, models }] : []
		})
		const routedModel = providers
			?.find(({ id }) => id === routed?.providerId)
			?.models.find(({ modelId }) => modelId === routed?.modelId)
		return {
			error,
			// If no usable provider has a model with this capability, `routed` may be a model without it. That one isn't
			// shown.
			routed: routedModel && !canMake(routedModel, capability) ? undefined : routed,
			options: capable?.filter(({ enabled }) => enabled).flatMap(toOptions),
			switchedOff: capable?.find(({ enabled, hasKey, obstacle }) => !enabled && (hasKey || !obstacle))?.name,
		}
	}, [providers, error, routed, task, capability])
}

/** The model's name in its vendor's record, else its id. */
export const modelNameOf = (type: string | undefined, modelId: string): string =>
	modelRecordOf(type, modelId)?.name ?? modelId

export const toOptions = ({ id, type, name, models }: ProviderView): ModelOption[] =>
	models.map((model) => ({
		key: modelKey(id, model.modelId),
		providerId: id,
		providerName: name,
		modelId: model.modelId,
		label: model.name || modelNameOf(type, model.modelId),
	}))
