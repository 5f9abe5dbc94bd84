import type { AiTask, ModelCapability } from '#shared'
import { loadRunners, type ModelRef } from '../../nodes/models'
import { type ModelOption, useModelOptions } from '../../nodes/prompt/useModelOptions'

/** A model that can be asked for a shot's picture or film. */
export type ModelCandidate = Pick<ModelOption, 'providerId' | 'modelId' | 'providerName' | 'maxRefImages'>

interface ModelCandidates {
	candidates: readonly ModelCandidate[]
	/** Who serves the task where nobody was chosen. */
	configuredRoute?: ModelRef
	reload(): void
}

const NONE: ModelCandidate[] = []

export function useModelCandidates(capability: ModelCapability, task: AiTask): ModelCandidates {
	const { options = NONE, routed } = useModelOptions(capability, task)
	return { candidates: options, configuredRoute: routed, reload: () => void loadRunners(task) }
}

export const isSameModel = (a: Partial<ModelRef> | undefined, b: Partial<ModelRef> | undefined): boolean =>
	a?.providerId === b?.providerId && a?.modelId === b?.modelId

export const MODEL_LIST_LIMIT = 60

/** Every word occurs in the model's name or in its provider's. */
export const modelMatches = (
	{ modelId, providerName }: Pick<ModelCandidate, 'modelId' | 'providerName'>,
	terms: readonly string[],
): boolean => {
	const name = `${modelId} ${providerName}`.toLowerCase()
	return terms.every((term) => name.includes(term))
}
