import { DEFAULT_PROJECT_ID, GivenShot } from '#shared'
import { askAgain } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { openProject } from '../../storyboard/openProject'
import { enterDraft } from '../../storyboard/parseRun'
import { sendEdit } from '../../storyboard/readAfterEdits'
import { showShots } from '../../storyboard/shotEdits'

interface Procedure<Input extends unknown[], Answer> {
	invoke(...input: Input): Promise<Answer>
}

const { project, scripts } = ipcClient

/**
 * Returns the open project for `DEFAULT_PROJECT_ID`, because plugins that were written when the app had only
 * one project send this id.
 */
const projectMeant = (named = DEFAULT_PROJECT_ID): string => (named === DEFAULT_PROJECT_ID ? openProject() : named)

/** Calls a procedure that changes the storyboard, then has the page read the storyboard again. */
export const thenRefresh =
	<Input extends unknown[], Answer>({ invoke }: Procedure<Input, Answer>) =>
	async (...input: Input): Promise<Answer> => {
		try {
			return await invoke(...input)
		} finally {
			for (const group of ['project', 'projectAsset', 'script']) askAgain([group])
		}
	}

/**
 * Shows the new list at once. Otherwise the next letter that the user types into another shot would store the scene's
 * old list, because each edit sends the whole list that the page has.
 */
export const setShots = thenRefresh({
	invoke({ shots: list, ...given }: Parameters<typeof project.setShots.invoke>[0]) {
		const scene = { ...given, projectId: projectMeant(given.projectId) }
		const shots = Array.isArray(list) ? showShots(scene.sceneId, GivenShot.array().parse(list), scene) : list
		return sendEdit(() => project.setShots.invoke({ ...scene, shots }))
	},
})

export const parseScript = thenRefresh({
	async invoke(request: Parameters<typeof scripts.parse.invoke>[0]) {
		const projectId = projectMeant(request.projectId)
		const answer = await scripts.parse.invoke({ ...request, projectId })
		enterDraft(projectId, answer.canUndo)
		return answer
	},
})
