import { type ParsedShot, sceneId, sceneShots, withShots } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { mainQueryClient } from '../frame/windows/mainQueryClient'
import { openProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import { storeEdit } from './storeEdit'

const queriesOf = (projectId: string) => ({
	script: queryCatalog.script.latestForProject.queryOptions({ projectId }),
	shots: queryCatalog.project.getShots.queryOptions({ projectId }),
	numbers: queryCatalog.project.getShotNumbers.queryOptions({ projectId }),
})
type Queries = ReturnType<typeof queriesOf>

/** The page's copy, if there is one. */
const shown = <Name extends keyof Queries>(name: Name, projectId: string) =>
	mainQueryClient.getQueryData<Awaited<ReturnType<Queries[Name]['queryFn']>>>(queriesOf(projectId)[name].queryKey)

/** Which script a list is made for, and in which draft. */
export function shownDraft(projectId = openProject()) {
	const script = shown('script', projectId)
	return { projectId, scriptId: script?.id, scriptUpdatedAt: script?.updatedAt }
}

/**
 * Changes a scene's shots as they are at this moment. Each list is sent at once, as it is shown; what the main process
 * has made of them is read after the last one.
 */
export function changeShots(scene: string, change: (shots: ParsedShot[]) => ParsedShot[]): void {
	const projectId = openProject()
	const parsed = shown('script', projectId)?.result.scenes.find(({ index }) => sceneId(index) === scene)
	if (!parsed) return
	const shots = sceneShots(parsed, shown('shots', projectId) ?? {})
	const changed = change(shots)
	if (changed !== shots) void applyShots(scene, changed)
}

export async function applyShots(scene: string, list: ParsedShot[], draft = shownDraft()): Promise<void> {
	const { projectId } = draft
	const queries = queriesOf(projectId)
	let shots = list
	if (draft.scriptId === shownDraft(projectId).scriptId) {
		const before = { shots: shown('shots', projectId) ?? {}, shotNumbers: shown('numbers', projectId) ?? {} }
		const after = withShots(before, scene, list)
		mainQueryClient.setQueryData(queries.shots.queryKey, after.shots)
		mainQueryClient.setQueryData(queries.numbers.queryKey, after.shotNumbers)
		shots = after.shots[scene]!
	}
	await storeEdit([queries.shots.queryKey, queries.numbers.queryKey], () =>
		ipcClient.project.setShots.invoke({ sceneId: scene, shots, ...draft }),
	)
}
