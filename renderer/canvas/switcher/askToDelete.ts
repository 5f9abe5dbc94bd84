import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { confirm } from '../../ui'
import { saveCanvasNow } from '../workspace/documentLife'

interface Removal {
	title: string
	confirmLabel: string
	projectId: string
	/** Without it the whole project goes. */
	canvasId?: string
}

let isAsking = false

/** Whether people mean it, once they know what is being made there. */
export async function askToDelete({ title, confirmLabel, ...place }: Removal): Promise<boolean> {
	// A second click may come before the question.
	if (isAsking) return false
	isAsking = true
	try {
		return await confirm({ title, message: await noteUnderWay(place), confirmLabel, danger: true })
	} finally {
		isAsking = false
	}
}

async function noteUnderWay(place: Pick<Removal, 'projectId' | 'canvasId'>): Promise<string | undefined> {
	// The nodes are looked up in the saved boards.
	await saveCanvasNow()
	const count = await ipcClient.jobs.countUnderWay.invoke(place)
	return count > 0 ? translateStored('canvasSwitcher.underWay', { count }) : undefined
}
