/*
 * Derives the characters, outline and scene breakdown from three queries of the open project: the
 * latest script, the shots and the character colours. A colour change goes the other way, into the
 * query cache first and then through `storeEdit` to the main process.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import {
	baseCharacterName,
	buildCharacterList,
	buildOutlineTree,
	buildSceneBreakdown,
	buildScriptOutline,
	withCharacterColors,
} from '#shared'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { openProject, useOpenProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { scenesByHand } from './sceneRecords'
import { storeEdit } from './storeEdit'

/**
 * One shared object, because a new `{}` on each render would make the memos below run again while
 * there is no data.
 */
const NONE = {}

/** The characters of the screenplay with their colours, and what its scenes are about. Reads nothing unless enabled. */
export function useScriptCharacters(enabled = true) {
	const project = { projectId: useOpenProject() }
	const { data: script } = useQuery(queryCatalog.script.latestForProject.queryOptions(project, { enabled }))
	const { data: shots = NONE } = useQuery(queryCatalog.project.getShots.queryOptions(project, { enabled }))
	const { data: colors = NONE } = useQuery(queryCatalog.project.getCharacterColors.queryOptions(project, { enabled }))
	const result = script?.result
	const outline = useMemo(() => buildScriptOutline(result, shots), [result, shots])
	return {
		characters: useMemo(() => withCharacterColors(buildCharacterList(result), colors), [result, colors]),
		outline,
		/** The chapters, or the scenes if there are none. Chapters without a title are named where they are shown. */
		roots: useMemo(() => buildOutlineTree(outline, result?.outline, () => ''), [outline, result]),
		sceneBreakdown: useMemo(
			() => buildSceneBreakdown(result && { ...result, scenes: scenesByHand(result.scenes, shots) }),
			[result, shots],
		),
		colorEditable: enabled,
		onSetColor: setCharacterColor,
	}
}

/**
 * Runs outside rendering, so it reads the project with `openProject` instead of the hook.
 */
function setCharacterColor(character: string, color: string): void {
	// The colour is stored under the base name, so names that share one also share the colour.
	const name = baseCharacterName(character)
	const project = { projectId: openProject() }
	const queryKey = queryCatalog.project.getCharacterColors.queryKey(project)
	// Shows the colour at once. `storeEdit` later has this query read again, which brings back the
	// stored colour if saving failed.
	mainQueryClient.setQueryData(queryKey, (known: object = {}) => ({ ...known, [name]: color }))
	void storeEdit([queryKey], () => ipcClient.project.setCharacterColor.invoke({ ...project, name, color }))
}
