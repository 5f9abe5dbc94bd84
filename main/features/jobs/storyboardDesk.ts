import { whyUnsent } from '#ai'
import { Failure, hasSameReferences, type JobRecord, reason, sentenceOf } from '#shared'
import { chooseTextModel, type TextModel } from '../providers/textModel'
import type { JobInput } from './jobInput'
import { agreedMaker, submitJob } from './jobSteps'
import type { JobProcessor } from './processors/jobProcessor'
import type { StepOutcome, StepTools } from './stepTools'
import { writeJobPrompt } from './writeJobPrompt'

/**
 * What a job asks its storyboard right before it is ordered, because the user may have changed the storyboard
 * meanwhile. `jobsRouter.ts` has an example above `briefs`.
 */
export interface StoryboardDesk {
	/** Why the result isn't needed any more. `undefined` if it is. */
	whyUnwanted(
		job: Pick<JobRecord, 'type' | 'input' | 'attempts'>,
	): Promise<'placeGone' | 'coverChosen' | 'frameChosen' | 'filmChosen' | 'shotChanged' | undefined>
	/**
	 * The URL of a picture that the order's shot has by now and that fits as its first frame. `undefined` if the order
	 * replaces that picture, or has no `batch` (see `jobsRouter.ts`).
	 */
	frameOf(input: JobInput): Promise<string | undefined>
	/** The order's input with the first frame or the covers that the storyboard has now. */
	upToDate(type: string, input: JobInput): Promise<JobInput>
	/**
	 * The input for a retry. It has the present `shotMark`, so that an earlier change of the shot's description doesn't
	 * stop the retry. If a text model is still to write the prompt, it is the one that serves now.
	 */
	asOfNow(input: JobInput): Promise<JobInput>
	/**
	 * Has a text model answer the request. `undefined` if the answer has no text, for example because the model has
	 * thought until its limit.
	 */
	writeText(request: TextModel & { system: string; prompt: string }): Promise<string | undefined>
}

let desk: StoryboardDesk | undefined

/** The feature `projects` sets its functions here, because jobs must not import that feature. */
export const setStoryboardDesk = (storyboards: StoryboardDesk): void => {
	desk = storyboards
}

export const storyboardDesk = (): StoryboardDesk => desk!

/**
 * Notes in a storyboard's order which text model is to write the prompt. The order may wait for hours, and the lines of
 * the screenplay must not go to a provider that the user chooses meanwhile for other texts.
 */
export const withWriter = async (input: JobInput): Promise<JobInput> =>
	typeof input.system === 'string' ? { ...input, writer: await chooseTextModel({}) } : input

/** How long an order waits after its text model couldn't be reached. */
const UNREACHED_WAIT_MS = 30_000

/**
 * Sends the order of a storyboard's job if its result is still needed. The storyboard is asked when it is the job's
 * turn, and again right before the order is sent, because the vendor may make the order wait too.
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
		// Throws if no provider can make the picture, so that the text model isn't paid in vain.
		await processor.resolve(input, tools.refusedModels, agreedMaker(job, tools))
		try {
			input = await describe(job.type, input, desk)
		} catch (error) {
			const why = whyUnsent(error)
			if (!why) throw error
			return { patch: { status: 'queued', error: sentenceOf(why) }, delayMs: UNREACHED_WAIT_MS }
		}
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

async function describe(type: string, input: JobInput, desk: StoryboardDesk): Promise<JobInput> {
	const { system, writer, ...asked } = input
	const text = await desk.writeText({ ...Object(writer), system: String(system), prompt: String(asked.prompt) })
	return await writeJobPrompt(type, { ...asked, ...(text && { prompt: text }) })
}
