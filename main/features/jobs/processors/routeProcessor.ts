/*
 * Builds a job processor from a task, an adapter factory and a request builder. Pricing and
 * sending share `wishIn`, so both ask with the same task and given inputs. Building the request is
 * separate and doesn't depend on the provider found.
 */
import { type AsyncMediaAdapter, type Given, givenOf, type ProviderContext } from '#ai'
import { type AiTask, CAPABILITY_BY_TASK, type ModelRef } from '#shared'
import { type Choice, findMaker, findServing } from '../../providers/findServing'
import { filledText, type JobInput } from '../jobInput'
import type { JobProcessor } from './jobProcessor'

/**
 * The processor of a job type. Its jobs go to the provider and model that serve the task, unless they name their own.
 */
export const makeRouteProcessor = <Request>(
	task: AiTask | ((input: JobInput) => AiTask),
	createBackend: (context: ProviderContext, modelId: string) => AsyncMediaAdapter<Request>,
	buildReq: (input: JobInput) => Promise<Request>,
): JobProcessor<Request> => {
	const wishIn = (input: JobInput, agreed?: ModelRef): [AiTask, Choice, Given] => {
		const wanted = typeof task === 'string' ? task : task(input)
		const chosen = { providerId: filledText(input.providerId), modelId: filledText(input.model) }
		// An agreed maker replaces both ids of the input, and the flag tells it apart from the
		// user's own choice.
		const choice = agreed ? { ...agreed, isAgreed: true } : chosen
		return [wanted, choice, givenOf(input, CAPABILITY_BY_TASK[wanted])]
	}
	return {
		async resolve(input, refused, agreed) {
			// Without `refused`, the lookup gets `undefined` there.
			const { context, providerId, modelId } = await findServing(...wishIn(input, agreed), refused)
			return { backend: createBackend(context, modelId), providerId, modelId }
		},
		findMaker: (input) => findMaker(...wishIn(input)),
		buildReq,
	}
}
