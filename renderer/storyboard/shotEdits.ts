import { DEFAULT_PROJECT_ID, type ParsedShot, sceneId, sceneShots, withShots } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { mainQueryClient } from '../frame/windows/mainQueryClient'
import { offerUndo } from './offerUndo'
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

/** A scene's shots as they are at this moment; nothing when the script has no such scene. */
export function shotsNow(scene: string): ParsedShot[] | undefined {
	const parsed = shownScript()?.result.scenes.find(({ index }) => sceneId(index) === scene)
	return parsed && sceneShots(parsed, shownShots())
}

/** Each list is sent at once, as it is shown; what the main process has made of them is read after the last one. */
export function changeShots(scene: string, change: (shots: ParsedShot[]) => ParsedShot[]): void {
	const shots = shotsNow(scene)
	const changed = shots && change(shots)
	if (changed !== shots) void applyShots(scene, changed!)
}

/** Its number goes with it, and comes back with it: all that was made for the shot hangs on that. */
export function deleteShot(scene: string, { number }: ParsedShot): void {
	const before = shotsNow(scene) ?? []
	const at = before.findIndex((shot) => shot.number === number)
	if (at < 0) return
	changeShots(scene, () => before.toSpliced(at, 1))
	offerUndo('breakdown.deleted', () =>
		changeShots(scene, (now) =>
			// A scene without any shows those that were parsed.
			now.some((shot) => shot.number === number) ? before : now.toSpliced(at, 0, before[at]!),
		),
	)
}

/** Puts others in place of all of them. */
export async function replaceShots(scene: string, shots: ParsedShot[], draft = shownDraft()): Promise<void> {
	const before = draft.scriptId === shownDraft().scriptId ? shotsNow(scene) : undefined
	await applyShots(scene, shots, draft)
	if (before && before.length > 0) offerUndo('breakdown.divided', () => changeShots(scene, () => before))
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
