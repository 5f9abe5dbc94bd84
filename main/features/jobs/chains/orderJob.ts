import { type ModelRef, newUuid, takeOutPending } from '#shared'
import { findPlace } from '../../canvas/store'
import type { EnqueueRequest } from '../createJobEngine'
import { jobEngine } from '../jobEngine'
import { findMakerNow } from '../processors/jobProcessor'
import { JOB_PROCESSORS } from '../processors/jobProcessors'
import { withWriter } from '../storyboardDesk'
import { type PendingChain, pendingChains } from './pendingChains'

/** Queues a job. If it uses files that other jobs are still making, it waits for them as a chain. */
export async function orderJob(request: EnqueueRequest): Promise<{ jobId: string }> {
	const [jobId] = await orderJobs([request])
	return { jobId: jobId! }
}

/** Like `orderJob`, for several jobs. Jobs are stored before the chains that wait for them. */
export async function orderJobs(requests: readonly EnqueueRequest[]): Promise<string[]> {
	const orders = await Promise.all(
		requests.map(async ({ jobId = newUuid(), ...request }) => {
			const [maker, input] = await Promise.all([findMakerOf(request), withWriter(request.input)])
			return { ...request, jobId, maker, ...takeOutPending(input) }
		}),
	)
	const ready = orders.filter(({ slots }) => slots.length === 0)
	await Promise.all(ready.map(({ slots: _, ...order }) => jobEngine.enqueue(order)))
	await pendingChains.add(await Promise.all(orders.filter(({ slots }) => slots.length > 0).map(toChain)))
	return orders.map(({ jobId }) => jobId)
}

/** The provider and the model that an order would go to now. They decide the price that the user sees. */
export const findMakerOf = ({ type, input }: Pick<EnqueueRequest, 'type' | 'input'>): Promise<ModelRef | undefined> =>
	findMakerNow(JOB_PROCESSORS.get(type), input)

type Waiting = EnqueueRequest & Pick<PendingChain, 'jobId' | 'slots'>

async function toChain({ type: jobType, nodeId, ...order }: Waiting): Promise<PendingChain> {
	const { canvasId, node } = (nodeId && (await findPlace(nodeId))) || {}
	const targetLabel = node ? node.name?.trim() || node.label : ''
	return { ...order, jobType, nodeId, canvasId, targetLabel, createdAt: Date.now() }
}
