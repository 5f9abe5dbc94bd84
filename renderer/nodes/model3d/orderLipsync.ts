import { errorText, newUuid, whyOf } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateReason } from '../../core/locale'
import type { NodeOrder } from '../generation/orderInNode'
import { orderOnceReady } from '../generation/runs'
import { changePrompt } from '../overlay/promptState'

interface Lipsync {
	/** A film or picture of who speaks. */
	refMedia: string
	/** What they say. */
	audio: string
}

/** Has a film made that speaks. The node can't show it: it lands in a new one beside it. */
export async function orderLipsync(nodeId: string, request: Lipsync): Promise<void> {
	changePrompt(nodeId, { notice: undefined })
	const getReady = async (): Promise<NodeOrder> => {
		// Without anybody to serve it the job could only fail.
		await ipcClient.routes.resolve.invoke('lipsync')
		const jobId = newUuid()
		const submit = () => ipcClient.gen.lipsync.run.invoke({ jobId, nodeId, ...request })
		return { jobId, status: 'queued', submit }
	}
	try {
		await orderOnceReady(nodeId, getReady())
	} catch (error) {
		changePrompt(nodeId, { notice: { text: translateReason(whyOf(error)), isError: true, reason: errorText(error) } })
	}
}
