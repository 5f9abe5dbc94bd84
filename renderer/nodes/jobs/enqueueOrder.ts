import { type CanvasNode, TASK_BY_JOB_TYPE } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import type { Order } from '../kinds/nodeKind'
import { skillsPayload } from '../nodeFields'

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0]

/** The order of a job that goes through the queue, with the node's skills. */
export const enqueueOrder = (node: CanvasNode, request: JobRequest): Order => ({
	task: TASK_BY_JOB_TYPE[request.type](request.mode),
	priced: request,
	submit: () => ipcClient.jobs.enqueue.invoke({ ...request, nodeId: node.id, ...skillsPayload(node) }),
})
