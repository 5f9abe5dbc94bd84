import { type AsyncMediaAdapter, givenOf, modelTaking, type ProviderContext } from '#ai'
import { type AiTask, reason } from '#shared'
import { findSuccessor } from '../../providers/findSuccessor'
import { resolveProviderContext } from '../../providers/providerContext'
import { servingModel } from '../../providers/replacedModels'
import { CAPABILITY_BY_TASK, findServer, type Served } from '../../providers/routes'
import { providerNameOf } from '../../providers/store'
import { type JobInput, textOf } from '../jobInput'
import type { JobProcessor, RefusedModel } from './jobProcessor'

/** A job type served by the provider and model of its task; the job's own choice of either goes first. */
export const makeRouteProcessor = <Request>(
	task: AiTask | ((input: JobInput) => AiTask),
	createBackend: (context: ProviderContext, modelId: string) => AsyncMediaAdapter<Request>,
	buildReq: (input: JobInput) => Promise<Request>,
): JobProcessor<Request> => ({
	async resolve(input, refused = []) {
		const wanted = typeof task === 'string' ? task : task(input)
		const { providerId, modelId, isChosen } = await findServerFor(wanted, input)
		const context = await resolveProviderContext(providerId)
		const capability = CAPABILITY_BY_TASK[wanted]
		const given = givenOf(input, capability)
		// A node keeps the model of its last run, also when it has got pictures since.
		const able = modelTaking(context.type, modelId, given)
		if (!refused[0]) {
			const serving = isChosen ? able : await servingModel(providerId, able)
			return { backend: createBackend(context, serving), providerId, modelId: serving }
		}
		const successor = await findSuccessor(context, { capability, given, refused: refused.map((one) => one.modelId) })
		if (isChosen || !successor) throw await refusalOf(refused, providerId, successor)
		return { backend: createBackend(context, successor), providerId, modelId: successor }
	},
	buildReq,
})

async function findServerFor(task: AiTask, input: JobInput): Promise<Served> {
	const [providerId, modelId] = [textOf(input.providerId), textOf(input.model)]
	// With both known no route is asked for: it may be gone while the job is made.
	if (providerId && modelId) return { providerId, modelId, isChosen: true }
	const server = await findServer(task, providerId)
	return modelId ? { ...server, modelId, isChosen: true } : server
}

/** A model that is closed to the account can be opened: the vendor says how. */
async function refusalOf(refused: RefusedModel[], providerId: string, successor?: string): Promise<Error> {
	const closed = refused.find(({ refusal }) => refusal.kind === 'closed')
	if (closed) return closed.refusal
	const gone = { provider: await providerNameOf(providerId), model: refused[0]!.modelId }
	return new Error(successor ? reason('modelGone', { ...gone, successor }) : reason('modelGoneForGood', gone))
}
