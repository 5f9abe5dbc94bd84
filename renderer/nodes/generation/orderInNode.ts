import { type CanvasNode, type CostQuote, errorText } from '#shared'
import { nodeById, updateNode } from '../../canvas/store'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import { amendNode, recordStep } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { changeLeftNode } from '../assets/changeLeftNode'
import { withData } from '../nodeFields'
import { withFailure } from './results'

export interface NodeOrder {
	jobId: string
	/**
	 * `queued`: `submit` only places the order. `waiting-upstream`: the same, but the job first waits for files that
	 * other jobs are still making. `active`: `submit` lasts until the job has ended.
	 */
	status: 'queued' | 'waiting-upstream' | 'active'
	/** A hash of the request, which shows later whether the node's settings have changed. */
	requestMark?: string
	/** What the order would cost. `null` if it only fetches a paid result, or if no prices are known. */
	quote?(): Promise<CostQuote | null>
	/** The prompt that the user has just written, and a description of the node that goes with it. */
	written?: { description: string; prompt: string }
	submit(): unknown
}

/** The orders that are being sent, by the id of their job. The main process may not know these jobs yet. */
const beingSent = new Map<string, Promise<unknown>>()

export const isBeingSent = (jobId: string): boolean => beingSent.has(jobId)

/**
 * Waits until the job's order is sent, if that is still going on. Throws if the order is refused. For an order with the
 * status `active`, it only waits until the canvas is saved.
 */
export const sentOrder = async (jobId: string): Promise<unknown> => beingSent.get(jobId)

/**
 * Places an order for a node. The node is saved with the job's id first, so that it finds its result even if the app
 * ends in between. Throws if the order is refused. Then the node is restored, or shows the error if another canvas is
 * open by now.
 */
export async function orderInNode(nodeId: string, order: NodeOrder): Promise<void> {
	const { jobId, status, requestMark, written, submit } = order
	const before = nodeById(nodeId)
	const { canvasId } = useWorkspace.getState()
	// `saveCanvasNow` only runs after the synchronous code below, so it saves the changed node.
	const saved = Promise.resolve().then(saveCanvasNow)
	const sent = saved.then(submit)
	beingSent.set(jobId, status === 'active' ? saved : sent)
	amendNode(nodeId, (node) => withRun(node, { jobId, status, requestMark }))
	if (written) describe(nodeId, written)
	try {
		await sent
	} catch (error) {
		// The job exists, so the order wasn't refused, but the job has failed. `followRuns` shows that in the node.
		if (status === 'active' && (await ipcClient.jobs.get.invoke(jobId).catch(() => null))) return
		const sayWhy = (node: CanvasNode) => (node.data?.jobId === jobId ? withFailure(node, errorText(error)) : node)
		const isLeft = await changeLeftNode(canvasId, nodeId, sayWhy)
		if (!isLeft && before && nodeById(nodeId)?.data?.jobId === jobId) {
			amendNode(nodeId, (node) => withRun(node, before.data))
			if (written) describe(nodeId, { description: before.description, prompt: before.data?.prompt })
		}
		throw error
	} finally {
		beingSent.delete(jobId)
	}
	amendNode(nodeId, (node) =>
		node.data?.jobId === jobId && node.data.status === 'queued'
			? { ...node, ...withData(node, { status: 'active' }) }
			: node,
	)
	if (written && nodeById(nodeId)) recordStep()
}

/** The node with these values for its run. Fields that are missing here are removed from the node. */
function withRun(
	node: CanvasNode,
	{ jobId, status, requestMark, failedJobId, error }: CanvasNode['data'] = {},
): CanvasNode {
	return { ...node, ...withData(node, { jobId, status, requestMark, failedJobId, error }) }
}

/** Sets a node's description and prompt. This adds no undo step, because `orderInNode` adds one after the order. */
const describe = (nodeId: string, { description, prompt }: { description?: string; prompt: unknown }) =>
	updateNode(nodeId, { description, data: { ...nodeById(nodeId)?.data, prompt } })
