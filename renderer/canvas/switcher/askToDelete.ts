import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'
import { confirm } from '../../ui'
import { saveCanvasNow } from '../workspace/documentLife'

interface Removal {
	title: string
	confirmLabel: string
	projectId: string
	/** `undefined` if the whole project is to be deleted. */
	canvasId?: string
}

let isAsking = false

/** Returns whether the user confirms a deletion. The question says how many generations are under way there. */
export async function askToDelete({ title, confirmLabel, ...place }: Removal): Promise<boolean> {
	// A second click may come before the question.
	if (isAsking) return false
	isAsking = true
	try {
		return await confirm({ title, message: await underWayMessage(place), confirmLabel, danger: true })
	} finally {
		isAsking = false
	}
}

async function underWayMessage(place: Pick<Removal, 'projectId' | 'canvasId'>): Promise<string | undefined> {
	// Saved first, because the main process finds the generations by the nodes of the saved boards.
	await saveCanvasNow()
	const count = await ipcClient.jobs.countUnderWay.invoke(place)
	return count > 0 ? translateStored('canvasSwitcher.underWay', { count }) : undefined
}
