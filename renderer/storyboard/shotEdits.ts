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

/** The page's copy of what a query has read. `undefined` if there is none. */
const shown = <Name extends keyof Queries>(name: Name, projectId: string) =>
	mainQueryClient.getQueryData<Awaited<ReturnType<Queries[Name]['queryFn']>>>(queriesOf(projectId)[name].queryKey)

/**
 * The script that the page shows, and the time of its last change. Both are sent with each new list of shots, because
 * the main process may already have a newer script.
 */
export function shownDraft(projectId = openProject()) {
	const script = shown('script', projectId)
	return { projectId, scriptId: script?.id, scriptUpdatedAt: script?.updatedAt }
}

/** A scene's shots at this moment. `undefined` if the script has no such scene. */
export function shotsNow(scene: string, projectId = openProject()): ParsedShot[] | undefined {
	const parsed = shown('script', projectId)?.result.scenes.find(({ index }) => sceneId(index) === scene)
	return parsed && sceneShots(parsed, shown('shots', projectId) ?? {})
}

/**
 * The last list of each scene, used again while nothing in it has changed. That makes `byHand` fast, which compares the
 * lists of all scenes each time the user types a letter.
 */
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

/**
 * Changes a scene's shots, which undo can take back. Each new list is shown and sent at once. The main process's
 * version is read again only after all edits are stored.
 */
export function changeShots(scene: string, change: (shots: ParsedShot[]) => ParsedShot[], said?: TextKey): boolean {
	const shots = shotsNow(scene)
	const changed = shots && change(shots)
	return changed !== shots && byHand(() => void applyShots(scene, changed!), said)
}

/**
 * Deletes a shot. No other shot gets its number, so undo also brings back the pictures and films that were made for it.
 */
export function deleteShot(scene: string, { number }: ParsedShot): void {
	const shots = shotsNow(scene) ?? []
	const others = shots.filter((shot) => shot.number !== number)
	if (others.length === shots.length) return
	// A scene whose list is empty shows its parsed shots again.
	const said = others.length > 0 ? 'breakdown.deleted' : 'breakdown.parsedAgain'
	if (!changeShots(scene, () => others, said)) showToast(translateStored('breakdown.lastStays'))
}

/**
 * Replaces all shots of a scene, as an undo step of the canvas. If another project is open by now, a notice offers to
 * undo it instead.
 */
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

/** Shows a scene's new shots in the page at once, if it shows that script. Returns the list that has to be stored. */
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
