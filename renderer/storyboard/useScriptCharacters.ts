import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import {
	baseCharacterName,
	buildCharacterList,
	buildSceneBreakdown,
	buildScriptOutline,
	DEFAULT_PROJECT_ID,
	withCharacterColors,
} from '#shared'
import { ipcClient } from '../core/ipcClient'
import { mainQueryClient } from '../frame/windows/mainQueryClient'
import { queryCatalog } from './queryCatalog'
import { storeEdit } from './storeEdit'

const PROJECT = { projectId: DEFAULT_PROJECT_ID }
const NONE = {}

/** Who is in the screenplay, each in a colour of its own, and what its scenes are about. Reads nothing unless enabled. */
export function useScriptCharacters(enabled = true) {
	const { data: script } = useQuery(queryCatalog.script.latestForProject.queryOptions(PROJECT, { enabled }))
	const { data: shots = NONE } = useQuery(queryCatalog.project.getShots.queryOptions(PROJECT, { enabled }))
	const { data: colors = NONE } = useQuery(queryCatalog.project.getCharacterColors.queryOptions(PROJECT, { enabled }))
	const result = script?.result
	return {
		characters: useMemo(() => withCharacterColors(buildCharacterList(result), colors), [result, colors]),
		outline: useMemo(() => buildScriptOutline(result, shots), [result, shots]),
		sceneBreakdown: useMemo(() => buildSceneBreakdown(result), [result]),
		colorEditable: enabled,
		onSetColor: setCharacterColor,
	}
}

function setCharacterColor(character: string, color: string): void {
	const name = baseCharacterName(character)
	const queryKey = queryCatalog.project.getCharacterColors.queryKey(PROJECT)
	mainQueryClient.setQueryData(queryKey, (known: object = {}) => ({ ...known, [name]: color }))
	void storeEdit([queryKey], () => ipcClient.project.setCharacterColor.invoke({ ...PROJECT, name, color }))
}
