import { newUuid, takeOutPending } from '#shared'
import { findCanvasOf, readBoardFile } from '../../canvas/store'
import type { EnqueueRequest } from '../createJobEngine'
import { jobEngine } from '../jobEngine'
import { pendingChains } from './pendingChains'

/** Orders what a node asks for: at once, or when all is made that it goes by. */
export async function orderJob(request: EnqueueRequest): Promise<{ jobId: string }> {
	const { input, slots } = takeOutPending(request.input)
	if (slots.length === 0) return jobEngine.enqueue(request)
	const { jobId = newUuid(), type: jobType, nodeId = '' } = request
	const canvasId = await findCanvasOf(nodeId)
	const node = canvasId && (await readBoardFile(canvasId))?.nodes.find(({ id }) => id === nodeId)
	const targetLabel = node ? node.name?.trim() || node.label : ''
	await pendingChains.add([{ jobId, jobType, input, slots, nodeId, canvasId, targetLabel, createdAt: Date.now() }])
	return { jobId }
}
