import { useEffect, useState } from 'react'
import type { AiTask, ModelCapability } from '#shared'
import { isSameModel } from '../../nodes/models'
import { type RailKind, readRailModel, writeRailModel } from './railModel'
import { type ModelCandidate, useModelCandidates } from './useModelCandidates'

const NEEDS: Record<RailKind, [ModelCapability, AiTask]> = {
	image: ['Image', 'text-to-image'],
	video: ['Video', 'text-to-video'],
}

/** The model that makes the pictures or films of shots: the one that the user has chosen, else the default one. */
export function useGenModel(kind: RailKind) {
	const { candidates, configuredRoute, routed } = useModelCandidates(...NEEDS[kind])
	const [remembered, setRemembered] = useState(() => readRailModel(kind))
	useEffect(() => setRemembered(readRailModel(kind)), [kind])

	const chosen = remembered ? candidates.find((candidate) => isSameModel(candidate, remembered)) : undefined
	const model = chosen ?? routed
	const choose = (choice: ModelCandidate | null) => {
		writeRailModel(kind, choice)
		setRemembered(choice)
	}
	return {
		candidates,
		configuredRoute,
		model,
		overridden: chosen !== undefined,
		/** The id of the default model if it can't be used, for example because its provider was switched off. */
		staleLabel: model ? undefined : configuredRoute?.modelId,
		choose,
	}
}
