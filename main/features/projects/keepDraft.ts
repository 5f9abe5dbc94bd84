import {
	fewAtOnce,
	type ParsedScene,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
	sceneShots,
	UNREAD,
} from '#shared'
import type { Draft } from '../scripts/draft'
import type { ReadScene } from '../scripts/readScenes'
import { placeDraft } from './placeDraft'
import { type DraftOptions, planDraft } from './planDraft'
import type { Storyboard } from './store'

interface NewDraft extends DraftOptions {
	draft: Draft
	read: readonly ReadScene[]
	/** The id for a new script. It isn't used if the draft goes into the newest one. */
	newId: string
}

/** Keeps one draft after another, so that the second of two continues from what the first has changed. */
const inTurn = fewAtOnce(1)

interface Change {
	before: ScriptRecord
	after: ScriptRecord
	/** The project's shots before the change. */
	shots: StoryboardProject['shots']
}

/** What the last draft has changed in each storyboard, for `undoDraft`. A restart of the app loses this. */
const lastChanges = new WeakMap<Storyboard, Change>()

/**
 * Puts a draft into the newest script, or makes a new script of it. Unchanged scenes keep what was made for them. The
 * draft is planned again here, because the script may have changed while a model was reading.
 */
export const keepDraft = (
	storyboard: Storyboard,
	{ draft, read, newId, ...options }: NewDraft,
): Promise<ScriptRecord> =>
	inTurn(async () => {
		const scripts = await storyboard.scripts.list()
		const [before] = scripts
		const plan = planDraft(draft, scripts, options)
		const answers = new Map(read.map((scene) => [scene.text, scene]))
		const updated = plan.texts.length > 0 && !options.anew ? before : undefined
		const now = Date.now()
		const { id, createdAt } = updated ?? { id: newId, createdAt: now }
		let after: ScriptRecord | undefined
		// The storyboard is written before the script. If the app ends in between, the scenes still count as unread.
		const changing = storyboard.update((project) => {
			const { script, edits, ...others } = placeDraft({ plan, read: answers, project, scripts, now })
			after = { id, createdAt, updatedAt: now, ...script }
			if (before) lastChanges.set(storyboard, { before, after, shots: project.shots })
			if (!updated) return { ...others, earlierEdits: { ...project.earlierEdits, [id]: edits } }
			return {
				...others,
				shots: { ...project.shots, ...edits.shots },
				scenePromptTags: { ...project.scenePromptTags, ...edits.scenePromptTags },
				sceneFieldRoutes: { ...project.sceneFieldRoutes, ...edits.sceneFieldRoutes },
			}
		})
		await untilMade(changing, () => after)
		await (updated ? storyboard.scripts.update(after!) : storyboard.scripts.putFirst(after!))
		return after!
	})

export const canUndoDraft = (storyboard: Storyboard): boolean => lastChanges.has(storyboard)

/**
 * Restores the draft before the last one. What a model has read for the last draft stays stored, in case its text comes
 * back.
 */
export const undoDraft = (storyboard: Storyboard): Promise<boolean> =>
	inTurn(async () => {
		const change = lastChanges.get(storyboard)
		const [newest] = await storyboard.scripts.list()
		if (!change || newest !== change.after) return false
		lastChanges.delete(storyboard)
		const { before, after } = change
		if (before.id !== after.id) {
			await storyboard.scripts.putFirst(before)
			return true
		}
		let former: ParsedScene[] | undefined
		const changing = storyboard.update((project) => {
			former = formerScenes(change, project)
			return { shots: shotsBefore(change, project) }
		})
		await untilMade(changing, () => former)
		await storyboard.scripts.update({ ...before, former, updatedAt: Date.now() })
		return true
	})

/**
 * Waits for a change of the storyboard. If the disk is full, the change counts in memory and is written later. The
 * error is ignored then, so that the caller goes on and changes the script as well.
 */
const untilMade = (changing: Promise<unknown>, made: () => unknown): Promise<unknown> =>
	changing.catch((error) => {
		if (!made()) throw error
	})

const isAmong =
	({ result }: ScriptRecord) =>
	({ index, text, summary }: ParsedScene): boolean =>
		result.scenes.some((scene) => scene.index === index && scene.text === text && scene.summary === summary)

function formerScenes({ before, after }: Change, { shots }: StoryboardProject): ParsedScene[] {
	const left = after.result.scenes.map((scene) => ({ ...scene, shots: sceneShots(scene, shots) }))
	return [...left, ...(after.former ?? [])].filter((scene) => scene.summary !== UNREAD && !isAmong(before)(scene))
}

/** Restores the shots of the scenes that the draft had changed. The user may have edited the others since. */
function shotsBefore({ before, after, shots }: Change, project: StoryboardProject): StoryboardProject['shots'] {
	const changed = before.result.scenes.filter((scene) => !isAmong(after)(scene)).map(({ index }) => sceneId(index))
	const others = Object.entries(project.shots).filter(([id]) => !changed.includes(id))
	const former = changed.flatMap((id) => (shots[id] ? [[id, shots[id]] as const] : []))
	return Object.fromEntries([...others, ...former])
}
