import { type CanvasNode, errorText } from '#shared'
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
	 * `queued`: nobody is asked for the job before its order was taken; `waiting-upstream`: nor after that, until all is made
	 * that it goes by. `active`: the order takes as long as the job.
	 */
	status: 'queued' | 'waiting-upstream' | 'active'
	/** Tells the request from others. */
	requestMark?: string
	/** What a person has just written for it. */
	written?: { description: string; prompt: string }
	submit(): unknown
}

/** Jobs that nobody may know of yet. */
const beingSent = new Map<string, Promise<unknown>>()

export const isBeingSent = (jobId: string): boolean => beingSent.has(jobId)

/** Whoever waits for this comes after the order. Throws what refused it. */
export const sentOrder = async (jobId: string): Promise<unknown> => beingSent.get(jobId)

/**
 * The node is saved with its job before anybody is asked for that: whenever the app ends, what was ordered is found
 * again. Throws what refused the order; the node is then as before, or says why where another canvas is open by now.
 */
export async function orderInNode(nodeId: string, order: NodeOrder): Promise<void> {
	const { jobId, status, requestMark, written, submit } = order
	const before = nodeById(nodeId)
	const { canvasId } = useWorkspace.getState()
	// Begins only when this function waits for it, and so saves what is changed below.
	const saved = Promise.resolve().then(saveCanvasNow)
	const sent = saved.then(submit)
	beingSent.set(jobId, status === 'active' ? saved : sent)
	amendNode(nodeId, (node) => withRun(node, { jobId, status, requestMark }))
	if (written) describe(nodeId, written)
	try {
		await sent
	} catch (error) {
		// No refusal: the work has failed. Whoever watches the job says so, and the node remembers it.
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

/** The node with this state of its run and no other. */
function withRun(
	node: CanvasNode,
	{ jobId, status, requestMark, failedJobId, error }: CanvasNode['data'] = {},
): CanvasNode {
	return { ...node, ...withData(node, { jobId, status, requestMark, failedJobId, error }) }
}

/** Undone apart from the run, and only once that is ordered: hence no step here. */
const describe = (nodeId: string, { description, prompt }: { description?: string; prompt: unknown }) =>
	updateNode(nodeId, { description, data: { ...nodeById(nodeId)?.data, prompt } })
