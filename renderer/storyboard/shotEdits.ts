import { DEFAULT_PROJECT_ID, type ParsedShot, sceneId, sceneShots, withShots } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { mainQueryClient } from '../frame/windows/mainQueryClient'
import { queryCatalog } from './queryCatalog'
import { storeEdit } from './storeEdit'

const PROJECT = { projectId: DEFAULT_PROJECT_ID }
const { getShots, getShotNumbers } = queryCatalog.project
const scriptQuery = queryCatalog.script.latestForProject.queryOptions(PROJECT)
const shotsQuery = getShots.queryOptions(PROJECT)
const numbersQuery = getShotNumbers.queryOptions(PROJECT)

const shownScript = () =>
	mainQueryClient.getQueryData<Awaited<ReturnType<typeof scriptQuery.queryFn>>>(scriptQuery.queryKey)
const shownShots = () =>
	mainQueryClient.getQueryData<Awaited<ReturnType<typeof shotsQuery.queryFn>>>(shotsQuery.queryKey) ?? {}

/** Which script a list is made for, and in which draft. */
export const shownDraft = () => ({ scriptId: shownScript()?.id, scriptUpdatedAt: shownScript()?.updatedAt })

/**
 * Changes a scene's shots as they are at this moment. Each list is sent at once, as it is shown; what the main process
 * has made of them is read after the last one.
 */
export function changeShots(scene: string, change: (shots: ParsedShot[]) => ParsedShot[]): void {
	const parsed = shownScript()?.result.scenes.find(({ index }) => sceneId(index) === scene)
	if (!parsed) return
	const shots = sceneShots(parsed, shownShots())
	const changed = change(shots)
	if (changed !== shots) void applyShots(scene, changed)
}

export async function applyShots(scene: string, list: ParsedShot[], draft = shownDraft()): Promise<void> {
	let shots = list
	if (draft.scriptId === shownDraft().scriptId) {
		const shotNumbers =
			mainQueryClient.getQueryData<Awaited<ReturnType<typeof numbersQuery.queryFn>>>(numbersQuery.queryKey) ?? {}
		const after = withShots({ shots: shownShots() as Record<string, ParsedShot[]>, shotNumbers }, scene, list)
		mainQueryClient.setQueryData(shotsQuery.queryKey, after.shots)
		mainQueryClient.setQueryData(numbersQuery.queryKey, after.shotNumbers)
		shots = after.shots[scene]!
	}
	await storeEdit([shotsQuery.queryKey, numbersQuery.queryKey], () =>
		ipcClient.project.setShots.invoke({ ...PROJECT, sceneId: scene, shots, ...draft }),
	)
}
