import { useEffect } from 'react'
import type { AiTask } from '#shared'
import { givenFor, type Offer, offerTaking, type Runner } from '#vendors'
import { followRunners, runnerOf, useRunners } from '../../core/runners'
import type { ModelRef } from './modelKey'

type MediaTask = 'text-to-image' | 'image-to-image' | 'text-to-video' | 'image-to-video' | 'first-last-to-video'

/** The chosen model, else the one that is used for the task by default. The result follows changes of the settings. */
export function useRunner(task: AiTask, chosen?: ModelRef): Runner {
	useEffect(() => followRunners(task), [task])
	const runners = useRunners()
	return runnerOf({ data: { providerId: chosen?.providerId, model: chosen?.modelId } }, task, runners)
}

/** What the model from `useRunner` offers for the task, such as the aspect ratios. */
export const useOffer = (task: MediaTask, chosen?: ModelRef): Offer =>
	offerTaking(useRunner(task, chosen), task.endsWith('-to-image') ? 'Image' : 'Video', givenFor(task))
