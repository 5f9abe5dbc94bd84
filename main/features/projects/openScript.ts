import {
	type ParsedShot,
	type SceneEdits,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
	sceneShots,
	withShots,
} from '#shared'
import { textOfScene } from './scriptTexts'
import { withNumbersOf } from './shotNumbers'

const NO_EDITS: SceneEdits = { shots: {}, scenePromptTags: {}, sceneFieldRoutes: {} }

export const editsOf = (project: StoryboardProject, scriptId: string): SceneEdits =>
	(scriptId === project.scriptId ? project : project.earlierEdits[scriptId]) ?? NO_EDITS

/** Gives the project the edits of the `newest` script. The edits of the previous script move to `earlierEdits`. */
export function openScript(project: StoryboardProject, [newest]: ScriptRecord[]): StoryboardProject {
	if (!newest || project.scriptId === newest.id) return project
	const { shots, scenePromptTags, sceneFieldRoutes, scriptId } = project
	const left = scriptId && { [scriptId]: { shots, scenePromptTags, sceneFieldRoutes } }
	const { [newest.id]: _, ...earlierEdits } = project.earlierEdits
	return {
		...project,
		...editsOf(project, newest.id),
		scriptId: newest.id,
		earlierEdits: { ...earlierEdits, ...left },
		shotNumbers: withNumbersOf(project.shotNumbers, newest),
	}
}

interface NewShots {
	sceneId: string
	shots: ParsedShot[]
	/** The script that the shots belong to. `undefined` means the newest one. */
	scriptId?: string
	/** The `updatedAt` of that script in the page. It is too old if the script has changed since. */
	scriptUpdatedAt?: number
}

/**
 * Stores the new shots of a scene. A page hears of a new script a moment late, so the user may still be typing into a
 * scene that the new script has replaced. Such shots are stored with the old script.
 */
export function changeShots(
	project: StoryboardProject,
	scripts: ScriptRecord[],
	{ sceneId: id, shots, scriptId = project.scriptId, scriptUpdatedAt }: NewShots,
): Partial<StoryboardProject> {
	const { earlierEdits, shotNumbers } = project
	const sceneIn = (script?: ScriptRecord) => script?.result.scenes.find(({ index }) => sceneId(index) === id)
	const textIn = (script?: ScriptRecord) => {
		const scene = sceneIn(script)
		return scene && textOfScene(scene)
	}
	const meant = scripts.find((script) => script.id === scriptId)
	const left = scriptId && textIn(meant) !== textIn(scripts[0]) ? earlierEdits[scriptId] : undefined
	if (!scriptId || !left) {
		const scene = sceneIn(scripts[0])
		if (!scene?.changedAt || scriptUpdatedAt === undefined || scriptUpdatedAt >= scene.changedAt)
			return withShots(project, id, shots)
		const before = scripts[0]?.former?.find(({ index }) => index === scene.index)
		return withShots(project, id, withLateShots(sceneShots(scene, project.shots), shots, before?.shots))
	}
	const changed = withShots({ shots: left.shots, shotNumbers }, id, shots)
	return {
		earlierEdits: { ...earlierEdits, [scriptId]: { ...left, shots: changed.shots } },
		shotNumbers: changed.shotNumbers,
	}
}

/**
 * Used when a model has divided a scene into new shots while the user was typing. The typed changes go into the shots
 * that are still there, and shots that the user has added are appended.
 */
function withLateShots(now: ParsedShot[], typed: ParsedShot[], before: ParsedShot[] = []): ParsedShot[] {
	const known = new Set(before.map(({ number }) => number))
	const words = new Map(typed.map((shot) => [shot.number, shot]))
	const added = typed.filter(({ number }) => !known.has(number)).map((shot) => ({ ...shot, number: undefined }))
	return [...now.map((shot) => (known.has(shot.number) && words.get(shot.number)) || shot), ...added]
}
