import { type AsyncMediaAdapter, givenOf, type ProviderContext } from '#ai'
import type { AiTask } from '#shared'
import { findServing } from '../../providers/findServing'
import { CAPABILITY_BY_TASK } from '../../providers/routes'
import { type JobInput, textOf } from '../jobInput'
import type { JobProcessor } from './jobProcessor'

/** A job type served by the provider and model of its task; the job's own choice of either goes first. */
export const makeRouteProcessor = <Request>(
	task: AiTask | ((input: JobInput) => AiTask),
	createBackend: (context: ProviderContext, modelId: string) => AsyncMediaAdapter<Request>,
	buildReq: (input: JobInput) => Promise<Request>,
): JobProcessor<Request> => ({
	async resolve(input, refused) {
		const wanted = typeof task === 'string' ? task : task(input)
		const choice = { providerId: textOf(input.providerId), modelId: textOf(input.model) }
		const given = givenOf(input, CAPABILITY_BY_TASK[wanted])
		const { context, providerId, modelId } = await findServing(wanted, choice, given, refused)
		return { backend: createBackend(context, modelId), providerId, modelId }
	},
	buildReq,
})
