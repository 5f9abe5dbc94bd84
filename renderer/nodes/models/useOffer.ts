import { useEffect } from 'react'
import type { AiTask } from '#shared'
import { givenFor, type Offer, offerTaking, type Runner } from '#vendors'
import { followRunners, runnerOf, useRunners } from '../../core/runners'
import type { ModelRef } from './modelKey'

type MediaTask = 'text-to-image' | 'image-to-image' | 'text-to-video' | 'image-to-video' | 'first-last-to-video'

/** Who serves the task, or the model that was chosen in place of that; kept up to date with the settings. */
export function useRunner(task: AiTask, chosen?: ModelRef): Runner {
	useEffect(() => followRunners(task), [task])
	const runners = useRunners()
	return runnerOf({ data: { providerId: chosen?.providerId, model: chosen?.modelId } }, task, runners)
}

/** What can be asked of them. */
export const useOffer = (task: MediaTask, chosen?: ModelRef): Offer =>
	offerTaking(useRunner(task, chosen), task.endsWith('-to-image') ? 'Image' : 'Video', givenFor(task))
