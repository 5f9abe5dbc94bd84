import { type CanvasNode, TASK_BY_JOB_TYPE } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import type { Order } from '../kinds/nodeKind'
import { skillsPayload } from '../nodeFields'

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0] & { type: keyof typeof TASK_BY_JOB_TYPE }

/** The order of a job that goes through the queue, with the node's skills. */
export function enqueueOrder(node: CanvasNode, asked: JobRequest): Order {
	const request = { ...asked, ...skillsPayload(node) }
	return {
		task: TASK_BY_JOB_TYPE[asked.type](asked),
		priced: asked,
		request,
		submit: (jobId) => ipcClient.jobs.enqueue.invoke({ ...request, jobId, nodeId: node.id }),
	}
}
