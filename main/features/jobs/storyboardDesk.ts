import { Failure, hasSameReferences, type JobRecord, reason } from '#shared'
import type { JobInput } from './jobInput'
import { agreedMaker, submitJob } from './jobSteps'
import type { JobProcessor } from './processors/jobProcessor'
import type { StepOutcome, StepTools } from './stepTools'
import { writeJobPrompt } from './writeJobPrompt'

/** Where a job asks its storyboard once its turn has come. */
export interface StoryboardDesk {
	/** Why nobody wants it any more. */
	whyUnwanted(
		job: Pick<JobRecord, 'type' | 'input' | 'attempts'>,
	): Promise<'placeGone' | 'coverChosen' | 'frameChosen' | 'filmChosen' | 'shotChanged' | undefined>
	/** With what the shot of a batch's order can begin by now, but for the frame that is drawn anew. */
	frameOf(input: JobInput): Promise<string | undefined>
	/** The same order with the pictures that it is to go by now. */
	upToDate(type: string, input: JobInput): Promise<JobInput>
	/** The same order for who has it tried again. */
	asOfNow(input: JobInput): Promise<JobInput>
	/** What a text model makes of it. */
	writeText(request: { system: string; prompt: string }): Promise<string>
}

let desk: StoryboardDesk | undefined

/** Storyboards stand above jobs: they come here. */
export const setStoryboardDesk = (storyboards: StoryboardDesk): void => {
	desk = storyboards
}

export const storyboardDesk = (): StoryboardDesk => desk!

/**
 * Orders what people still want. Much may have changed while it waited, for its turn or for its vendor: it is looked at
 * again right before the order goes out.
 */
export async function submitForStoryboard(
	read: () => Promise<JobRecord>,
	processor: JobProcessor,
	tools: StepTools,
	desk: StoryboardDesk,
): Promise<StepOutcome> {
	const lookAgain = async () => {
		const job = await read()
		const obstacle = await desk.whyUnwanted(job)
		if (obstacle) throw new Failure(reason(obstacle))
		return job
	}
	const job = await lookAgain()
	let input = await desk.upToDate(job.type, job.input)
	if (typeof input.system === 'string') {
		// Without anybody to draw the cover, nobody pays for its words either.
		await processor.resolve(input, tools.refusedModels, agreedMaker(job, tools))
		input = await describe(job.type, input, desk)
	}
	tools.signal.throwIfAborted()
	if (input !== job.input) await tools.write({ input })
	let isOutdated = false
	const untilOrdersMayGo = async () => {
		await tools.untilOrdersMayGo()
		const latest = await lookAgain()
		isOutdated = !hasSameReferences(await desk.upToDate(job.type, latest.input), input)
		if (isOutdated) throw new Error(`Job "${job.id}" is to go by other pictures by now`)
	}
	try {
		return await submitJob({ ...job, input }, processor, { ...tools, untilOrdersMayGo })
	} catch (error) {
		if (!isOutdated) throw error
		return { patch: { status: 'queued' }, delayMs: 0 }
	}
}

async function describe(type: string, { system, ...asked }: JobInput, desk: StoryboardDesk): Promise<JobInput> {
	const text = await desk.writeText({ system: String(system), prompt: String(asked.prompt) })
	return await writeJobPrompt(type, { ...asked, ...(text && { prompt: text }) })
}
