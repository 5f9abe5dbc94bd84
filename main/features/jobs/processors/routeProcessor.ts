import { type AsyncMediaAdapter, givenOf, modelRecordOf, modelTaking, type ProviderContext } from '#ai'
import type { AiTask } from '#shared'
import { resolveProviderContext } from '../../providers/providerContext'
import { resolveRoute } from '../../providers/routes'
import { type JobInput, textOf } from '../jobInput'
import type { JobProcessor } from './jobProcessor'

const capabilityOf = (type: string, modelId: string) => modelRecordOf(type, modelId)?.caps[0] ?? 'Text'

/** A job type served by the provider and model of its task; the job's own choice of either goes first. */
export const makeRouteProcessor = <Request>(
	task: AiTask | ((input: JobInput) => AiTask),
	createBackend: (context: ProviderContext, modelId: string) => AsyncMediaAdapter<Request>,
	buildReq: (input: JobInput) => Promise<Request>,
): JobProcessor<Request> => ({
	async resolve(input) {
		let providerId = textOf(input.providerId)
		let modelId = textOf(input.model)
		// With both known no route is asked for: it may be gone while the job is made.
		if (!providerId || !modelId) {
			const route = await resolveRoute(typeof task === 'string' ? task : task(input))
			providerId ??= route.providerId
			modelId ??= route.modelId
		}
		const context = await resolveProviderContext(providerId)
		// A node keeps the model of its last run, also when it has got pictures since.
		const able = modelTaking(context.type, modelId, givenOf(input, capabilityOf(context.type, modelId)))
		return { backend: createBackend(context, able), providerId, modelId: able }
	},
	buildReq,
})
