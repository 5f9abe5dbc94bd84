import type { AsyncMediaAdapter, ProviderContext } from '#ai'
import type { AiTask } from '#shared'
import { resolveProviderContext } from '../../ai/providerContext'
import { resolveRoute } from '../../ai/routes'
import { type JobInput, textOf } from '../jobInput'
import type { JobProcessor } from './jobProcessor'

/** A job type served by the provider and model of its task; the job's own choice of either goes first. */
export const makeRouteProcessor = <Request>(
	task: AiTask | ((input: JobInput) => AiTask),
	createBackend: (context: ProviderContext, modelId: string) => AsyncMediaAdapter<Request>,
	buildReq: (input: JobInput) => Promise<Request>,
): JobProcessor<Request> => ({
	async resolve(input) {
		const route = await resolveRoute(typeof task === 'string' ? task : task(input))
		const providerId = textOf(input.providerId) ?? route.providerId
		const modelId = textOf(input.model) ?? route.modelId
		return { backend: createBackend(await resolveProviderContext(providerId), modelId), providerId, modelId }
	},
	buildReq,
})
