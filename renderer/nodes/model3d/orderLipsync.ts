import { errorText, newUuid, whyOf } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateReason } from '../../core/locale'
import type { NodeOrder } from '../generation/orderInNode'
import { orderOnceReady } from '../generation/runs'
import { changePrompt } from '../overlay/promptState'

interface Lipsync {
	/** The URL of a film or picture of the speaker. */
	refMedia: string
	/** The URL of the speech. */
	audio: string
}

/**
 * Orders a film in which the speaker says the speech. A new node beside this one shows it, because a 3-D node can't.
 */
export async function orderLipsync(nodeId: string, request: Lipsync): Promise<void> {
	changePrompt(nodeId, { notice: undefined })
	const getReady = async (): Promise<NodeOrder> => {
		// Throws if there is no vendor for lip sync, because the job would only fail.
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
