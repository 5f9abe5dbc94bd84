import type { AiTask, ModelCapability } from '#shared'
import { knownName } from '../../core/locale'
import { isSameModel, loadRunners, type ModelRef, useRunners } from '../../nodes/models'
import { type ModelOption, toOptions, useModelOptions } from '../../nodes/prompt/useModelOptions'

/** A model that can be asked for a shot's picture or film. */
export type ModelCandidate = Pick<ModelOption, 'providerId' | 'modelId' | 'providerName'>

interface ModelCandidates {
	candidates: readonly ModelCandidate[]
	/** The default model for the task, as the settings name it. */
	configuredRoute?: ModelRef
	/** The default model with the name of its provider. `undefined` if it can't be used, as when that provider is off. */
	routed?: ModelCandidate
	reload(): void
}

const NONE: ModelCandidate[] = []

export function useModelCandidates(capability: ModelCapability, task: AiTask): ModelCandidates {
	const { options = NONE, routed } = useModelOptions(capability, task)
	const server = useRunners(({ providers }) => providers?.find(({ id }) => id === routed?.providerId))
	const isListed = server?.models.some(({ modelId }) => modelId === routed?.modelId)
	// The default model can be used even if the provider's settings don't list it.
	const unlisted = routed && server?.enabled && !isListed && { ...routed, caps: [capability], enabled: true }
	return {
		candidates: options,
		configuredRoute: routed,
		routed: unlisted
			? toOptions({ ...server, models: [unlisted] })[0]
			: options.find((option) => isSameModel(option, routed)),
		reload: () => void loadRunners(task),
	}
}

export const MODEL_LIST_LIMIT = 60

/** Whether each term occurs in the model's name or id, or in its provider's name. */
export const modelMatches = (
	{ modelId, providerName }: Pick<ModelCandidate, 'modelId' | 'providerName'>,
	terms: readonly string[],
): boolean => {
	const name = `${modelId} ${knownName(modelId)} ${providerName}`.toLowerCase()
	return terms.every((term) => name.includes(term))
}
