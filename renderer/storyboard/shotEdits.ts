import { type ParsedScene, type ParsedShot, type StoredShots, sceneId, sceneShots, withShots } from '#shared'
import { showToast } from '../canvas/workspace/feedback'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { type TextKey, translateStored } from '../core/locale'
import { byHand, followByHand } from './byHand'
import { offerUndo } from './offerUndo'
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

/** A scene's shots as they are at this moment; nothing when the script has no such scene. */
export function shotsNow(scene: string, projectId = openProject()): ParsedShot[] | undefined {
	const parsed = shown('script', projectId)?.result.scenes.find(({ index }) => sceneId(index) === scene)
	return parsed && sceneShots(parsed, shown('shots', projectId) ?? {})
}

/** The same list as long as nothing in it has changed: with each key that somebody types, those of all scenes are compared. */
const lists = new WeakMap<ParsedScene, { stored?: ParsedShot[]; shots: ParsedShot[] }>()

function listOf(scene: ParsedScene, all: StoredShots): ParsedShot[] {
	const stored = all[sceneId(scene.index)]
	const known = lists.get(scene)
	if (known && known.stored === stored) return known.shots
	const shots = sceneShots(scene, all)
	lists.set(scene, { stored, shots })
	return shots
}

followByHand({
	shown() {
		const { result } = shown('script', openProject()) ?? {}
		const stored = shown('shots', openProject()) ?? {}
		return Object.fromEntries((result?.scenes ?? []).map((scene) => [sceneId(scene.index), listOf(scene, stored)]))
	},
	putBack(lists: Record<string, ParsedShot[] | undefined>) {
		for (const [scene, shots = []] of Object.entries(lists)) void applyShots(scene, shots)
	},
})

/** Each list is sent at once, as it is shown; what the main process has made of them is read after the last one. */
export function changeShots(scene: string, change: (shots: ParsedShot[]) => ParsedShot[], said?: TextKey): boolean {
	const shots = shotsNow(scene)
	const changed = shots && change(shots)
	return changed !== shots && byHand(() => void applyShots(scene, changed!), said)
}

/** Its number goes with it, and comes back with it: all that was made for the shot hangs on that. */
export function deleteShot(scene: string, { number }: ParsedShot): void {
	const shots = shotsNow(scene) ?? []
	const others = shots.filter((shot) => shot.number !== number)
	if (others.length === shots.length) return
	// A scene without any shows those that were parsed.
	const said = others.length > 0 ? 'breakdown.deleted' : 'breakdown.parsedAgain'
	if (!changeShots(scene, () => others, said)) showToast(translateStored('breakdown.lastStays'))
}

/** Puts others in place of all of them. */
export async function replaceShots(scene: string, shots: ParsedShot[], draft = shownDraft()): Promise<void> {
	const { projectId } = draft
	const before = draft.scriptId === shownDraft(projectId).scriptId ? shotsNow(scene, projectId) : undefined
	if (projectId === openProject()) {
		let stored: Promise<void> | undefined
		byHand(() => (stored = applyShots(scene, shots, draft)), 'breakdown.divided')
		return await stored
	}
	await applyShots(scene, shots, draft)
	if (before && before.length > 0) offerUndo('breakdown.divided', () => applyShots(scene, before), projectId)
}

export async function applyShots(scene: string, list: ParsedShot[], draft = shownDraft()): Promise<void> {
	const { shots: all, numbers } = queriesOf(draft.projectId)
	const shots = showShots(scene, list, draft)
	await storeEdit([all.queryKey, numbers.queryKey], () =>
		ipcClient.project.setShots.invoke({ sceneId: scene, shots, ...draft }),
	)
}

/** Puts a scene's new list into the page's copy, and answers it as it is to be stored: each shot with its number. */
export function showShots(
	scene: string,
	list: ParsedShot[],
	draft: { projectId: string; scriptId?: string },
): ParsedShot[] {
	const { projectId, scriptId } = draft
	const queries = queriesOf(projectId)
	const known = shown('shots', projectId)
	if (!known || (scriptId && scriptId !== shownDraft(projectId).scriptId)) return list
	const after = withShots({ shots: known, shotNumbers: shown('numbers', projectId) ?? {} }, scene, list)
	mainQueryClient.setQueryData(queries.shots.queryKey, after.shots)
	mainQueryClient.setQueryData(queries.numbers.queryKey, after.shotNumbers)
	return after.shots[scene]!
}
