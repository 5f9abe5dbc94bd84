import { errorText, newUuid, whyOf } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateReason } from '../../core/locale'
import { orderInNode } from '../generation/orderInNode'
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
	try {
		// Without anybody to serve it the job could only fail.
		await ipcClient.routes.resolve.invoke('lipsync')
		const jobId = newUuid()
		const submit = () => ipcClient.gen.lipsync.run.invoke({ jobId, nodeId, ...request })
		await orderInNode(nodeId, { jobId, status: 'queued', submit })
	} catch (error) {
		changePrompt(nodeId, { notice: { text: translateReason(whyOf(error)), isError: true, reason: errorText(error) } })
	}
}
