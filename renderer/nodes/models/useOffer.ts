import { useEffect } from 'react'
import { givenFor, type Offer, offerTaking } from '#vendors'
import type { ModelRef } from './modelKey'
import { followRunners, runnerOf, useRunners } from './runners'

type MediaTask = 'text-to-image' | 'image-to-image' | 'text-to-video' | 'image-to-video' | 'first-last-to-video'

/** What can be asked of who serves the task, or of the model that was chosen in place of that. */
export function useOffer(task: MediaTask, chosen?: ModelRef): Offer {
	useEffect(() => followRunners(task), [task])
	const runners = useRunners()
	const runner = runnerOf({ data: { providerId: chosen?.providerId, model: chosen?.modelId } }, task, runners)
	return offerTaking(runner, task.endsWith('-to-image') ? 'Image' : 'Video', givenFor(task))
}
