import { newUuid, takeOutPending } from '#shared'
import { findCanvasOf, readBoardFile } from '../../canvas/store'
import type { EnqueueRequest } from '../createJobEngine'
import { jobEngine } from '../jobEngine'
import { type PendingChain, pendingChains } from './pendingChains'

/** Orders what a node asks for: at once, or when all is made that it goes by. */
export async function orderJob(request: EnqueueRequest): Promise<{ jobId: string }> {
	const [jobId] = await orderJobs([request])
	return { jobId: jobId! }
}

/** The same for many. What others wait for is there before them. */
export async function orderJobs(requests: readonly EnqueueRequest[]): Promise<string[]> {
	const orders = requests.map(({ jobId = newUuid(), ...request }) => {
		return { ...request, jobId, ...takeOutPending(request.input) }
	})
	await Promise.all(orders.map(({ slots, ...order }) => slots.length === 0 && jobEngine.enqueue(order)))
	await pendingChains.add(await Promise.all(orders.filter(({ slots }) => slots.length > 0).map(toChain)))
	return orders.map(({ jobId }) => jobId)
}

type Waiting = EnqueueRequest & Pick<PendingChain, 'jobId' | 'slots'>

async function toChain({ type: jobType, nodeId, ...order }: Waiting): Promise<PendingChain> {
	const canvasId = nodeId && (await findCanvasOf(nodeId))
	const node = canvasId && (await readBoardFile(canvasId))?.nodes.find(({ id }) => id === nodeId)
	const targetLabel = node ? node.name?.trim() || node.label : ''
	return { ...order, jobType, nodeId, canvasId: canvasId || undefined, targetLabel, createdAt: Date.now() }
}
