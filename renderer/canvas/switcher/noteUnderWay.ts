import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { saveCanvasNow } from '../workspace/documentLife'

/** What people should know before they delete a canvas, or a whole project: what is being made for it. */
export async function noteUnderWay(projectId: string, canvasId?: string): Promise<string | undefined> {
	// The nodes are looked up in the saved boards.
	await saveCanvasNow()
	const count = await ipcClient.jobs.countUnderWay.invoke({ projectId, canvasId })
	return count > 0 ? translateStored('canvasSwitcher.underWay', { count }) : undefined
}
