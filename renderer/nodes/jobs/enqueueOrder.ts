/*
 * Turns a node on its board into an order for the job queue. `wishOf` gathers what the node goes
 * by, `buildJobInput` makes the request from that, and `submit` sends it under a job id.
 * `outputOfOrder` goes the other way and finds the output settings that belong to a finished
 * order.
 */
import { type CanvasNode, TASK_BY_JOB_TYPE } from '#shared'
import { buildJobInput, givenOf, type Output, outputOf, type Wish } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import type { Generation, PromptOrder } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { useRunners } from '../models'
import { knownFileShape } from '../references/fileShapes'
import { materialOf, type WiredNodes } from '../references/upstreamAssets'

type JobRequest = Parameters<typeof ipcClient.jobs.enqueue.invoke>[0] & { type: keyof typeof TASK_BY_JOB_TYPE }

export function wishOf(node: CanvasNode, board: WiredNodes, prompt?: string): Wish {
	const material = materialOf(node, board)
	const { shape, shapedBy } = material
	// The measured shape of the file comes first. Until that is known, or if no file gives the
	// shape, the material's own shape is used.
	return {
		node,
		prompt,
		material: { ...material, shape: (shapedBy && knownFileShape(shapedBy)) ?? shape },
		runners: useRunners.getState(),
	}
}

/** The order of a job that goes through the queue. */
export const enqueueOrder =
	(type: JobRequest['type']): Generation['order'] =>
	(node, board, prompt) => {
		// Built once per order, so what is priced is also what is submitted, even if the board
		// changes in between.
		const request: JobRequest = { type, ...buildJobInput(type, wishOf(node, board, prompt)) }
		return {
			task: TASK_BY_JOB_TYPE[type](request),
			priced: request,
			request,
			submit: (jobId) => ipcClient.jobs.enqueue.invoke({ ...request, jobId, nodeId: node.id }),
		}
	}

/** The output settings that this order uses, and the values that the user can choose for them. */
export const outputOfOrder = (node: CanvasNode, board: WiredNodes, { task, request }: PromptOrder): Output =>
	outputOf(wishOf(node, board), task, givenOf(request, kindOfNode(node).capability))
