import {
	frameKey,
	numberShots,
	type ParsedScene,
	type ParsedShot,
	type SceneEdits,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
	sceneShots,
	shotId,
	withShots,
} from '#shared'
import { withNumbersOf } from './shotNumbers'

/*
 * Pictures, films and jobs hang on the ids of shots, and those on the scene's number. So another screenplay must not come
 * under what was made for the last one, while a scene whose text stays the same keeps everything.
 */

const NO_EDITS: SceneEdits = { shots: {}, scenePromptTags: {}, sceneFieldRoutes: {} }

const editsOf = (project: StoryboardProject, scriptId: string): SceneEdits =>
	(scriptId === project.scriptId ? project : project.earlierEdits[scriptId]) ?? NO_EDITS

/** Scripts of earlier releases don't hold the text itself. */
const textOf = ({ text, heading, summary, beats }: ParsedScene): string =>
	text ?? JSON.stringify([heading, summary, beats])

/** The scene that stood at the same place with the same text, and the script that it was in. */
function findSameScene(scene: ParsedScene, scripts: ScriptRecord[]) {
	for (const script of scripts) {
		const same = script.result.scenes.find(({ index }) => index === scene.index)
		if (same && textOf(same) === textOf(scene)) return { scriptId: script.id, scene: same }
	}
	return undefined
}

const contentOf = (shots: ParsedShot[]): string => JSON.stringify(shots.map((shot) => ({ ...shot, number: 0 })))

/** Gives new shots their numbers; `scripts` are those so far, newest first. */
export const numberScenes = (
	scenes: ParsedScene[],
	scripts: ScriptRecord[],
	{ shotNumbers }: StoryboardProject,
): ParsedScene[] =>
	scenes.map((scene) => {
		const before = findSameScene(scene, scripts)?.scene
		// Nothing could be made of it this time.
		if (before && scene.shots.length === 0) return { ...before, epIndex: scene.epIndex }
		const isSame = before && contentOf(before.shots) === contentOf(scene.shots)
		return { ...scene, shots: isSame ? before.shots : numberShots(scene.shots, shotNumbers[sceneId(scene.index)]) }
	})

/** The project with the edits of the newest script; `scripts` are all, newest first. */
export function openScript(project: StoryboardProject, [newest, ...earlier]: ScriptRecord[]): StoryboardProject {
	if (!newest || project.scriptId === newest.id) return project
	const { shots, scenePromptTags, sceneFieldRoutes, scriptId } = project
	const left = scriptId && { [scriptId]: { shots, scenePromptTags, sceneFieldRoutes } }
	return {
		...project,
		...editsTakenOver(project, newest, earlier),
		scriptId: newest.id,
		earlierEdits: { ...project.earlierEdits, ...left },
		shotNumbers: withNumbersOf(project.shotNumbers, newest),
	}
}

function editsTakenOver(project: StoryboardProject, script: ScriptRecord, scripts: ScriptRecord[]): SceneEdits {
	const taken: SceneEdits = structuredClone(NO_EDITS)
	for (const scene of script.result.scenes) {
		const same = findSameScene(scene, scripts)
		if (!same) continue
		const id = sceneId(scene.index)
		const edits = editsOf(project, same.scriptId)
		const shots = sceneShots(same.scene, edits.shots)
		if (edits.shots[id]?.length || shots.some((shot, index) => hasMedia(project, same.scene, shot, index)))
			taken.shots[id] = shots
		if (id in edits.scenePromptTags) taken.scenePromptTags[id] = edits.scenePromptTags[id]
		if (edits.sceneFieldRoutes[id]) taken.sceneFieldRoutes[id] = edits.sceneFieldRoutes[id]
	}
	return taken
}

const SLOTS = Array.from({ length: 65 }, (_, index) => index - 1)

function hasMedia(project: StoryboardProject, scene: ParsedScene, shot: ParsedShot, index: number): boolean {
	const id = shotId(shot, (scene.epIndex ?? 0) + 1, sceneId(scene.index), index)
	return SLOTS.map((slot) => frameKey(id, slot)).some(
		(key) => project.storyboardFrames[key] || project.storyboardVariants[key]?.length,
	)
}

interface NewShots {
	sceneId: string
	shots: ParsedShot[]
	/** The script that they were made for; the newest if none is named. */
	scriptId?: string
}

/**
 * Puts a scene's new list where it belongs: people may still type into a scene when another script takes its place, and
 * their page hears of that a moment later.
 */
export function changeShots(
	project: StoryboardProject,
	scripts: ScriptRecord[],
	{ sceneId: id, shots, scriptId = project.scriptId }: NewShots,
): Partial<StoryboardProject> {
	const { earlierEdits, shotNumbers } = project
	const textIn = (script?: ScriptRecord) => {
		const scene = script?.result.scenes.find(({ index }) => sceneId(index) === id)
		return scene && textOf(scene)
	}
	const meant = scripts.find((script) => script.id === scriptId)
	const left = scriptId && textIn(meant) !== textIn(scripts[0]) ? earlierEdits[scriptId] : undefined
	if (!scriptId || !left) return withShots(project, id, shots)
	const changed = withShots({ shots: left.shots, shotNumbers }, id, shots)
	return {
		earlierEdits: { ...earlierEdits, [scriptId]: { ...left, shots: changed.shots } },
		shotNumbers: changed.shotNumbers,
	}
}
