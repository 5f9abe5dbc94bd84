import { Failure, type JobRecord, reason } from '#shared'
import type { JobInput } from './jobInput'
import { submitJob } from './jobSteps'
import type { JobProcessor } from './processors/jobProcessor'
import type { StepOutcome, StepTools } from './stepTools'
import { writeJobPrompt } from './writeJobPrompt'

/** Where a job asks its storyboard once its turn has come. */
export interface StoryboardDesk {
	/** Why nobody wants it any more. */
	whyUnwanted(input: JobInput): Promise<'placeGone' | 'coverChosen' | undefined>
	/** What a text model makes of it. */
	writeText(request: { system: string; prompt: string }): Promise<string>
}

let desk: StoryboardDesk | undefined

/** Storyboards stand above jobs: they come here. */
export const setStoryboardDesk = (storyboards: StoryboardDesk): void => {
	desk = storyboards
}

export const storyboardDesk = (): StoryboardDesk => desk!

/** Orders what still has its place there. */
export async function submitForStoryboard(
	job: JobRecord,
	processor: JobProcessor,
	tools: StepTools,
	desk: StoryboardDesk,
): Promise<StepOutcome> {
	const obstacle = await desk.whyUnwanted(job.input)
	if (obstacle) throw new Failure(reason(obstacle))
	const { system, ...asked } = job.input
	if (typeof system !== 'string') return submitJob(job, processor, tools)
	// Without anybody to draw the cover, nobody pays for its words either.
	await processor.resolve(asked)
	const text = await desk.writeText({ system, prompt: String(asked.prompt) })
	const input = await writeJobPrompt(job.type, { ...asked, ...(text && { prompt: text }) })
	tools.signal.throwIfAborted()
	await tools.write({ input })
	return submitJob({ ...job, input }, processor, tools)
}
