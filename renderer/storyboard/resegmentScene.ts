import { errorText, reasonText } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { createInProjects } from './openProject'
import type { SceneRecord } from './sceneRecords'
import { replaceShots, shownDraft } from './shotEdits'

interface Division {
	isRunning?: boolean
	error?: string
	/** What the user wants of the new shots. */
	wishes?: string
}

/**
 * Whether each scene is being divided into shots, by scene. Kept here because the scene's card can disappear meanwhile.
 */
const useDivisions = createInProjects<Partial<Record<string, Division>>>({})
const NONE: Division = {}
export const useDivision = (scene: string): Division => useDivisions((divisions) => divisions[scene] ?? NONE)

export const setDivision = (scene: string, changes: Division, projectId?: string): void =>
	useDivisions.of(projectId).setState((divisions) => ({ [scene]: { ...divisions[scene], ...changes } }))

/** The text of a scene. Scripts of earlier releases don't have it, so it is put together from what else is known. */
const sceneTextOf = ({ text, desc, narration, dialog, shots }: SceneRecord): string =>
	text ??
	[desc, narration, ...dialog, ...shots.map((shot) => shot.desc)]
		.map((line) => line?.trim())
		.filter(Boolean)
		.join('\n')

/** Has a text model divide a scene into shots again. */
export async function resegmentScene(record: SceneRecord, wishes = ''): Promise<void> {
	const { id, place, heading } = record
	const draft = shownDraft()
	setDivision(id, { isRunning: true, error: undefined })
	let error: string | undefined
	try {
		const { shots } = await ipcClient.project.resegmentSceneShots.invoke({
			projectId: draft.projectId,
			sceneId: id,
			sceneHeading: place || heading || id,
			sceneText: sceneTextOf(record),
			...(wishes.trim() && { prompt: wishes.trim() }),
		})
		if (shots.length > 0) await replaceShots(id, shots, draft)
		else error = reasonText('noShots')
	} catch (failure) {
		error = errorText(failure)
	}
	setDivision(id, { isRunning: false, error }, draft.projectId)
}
