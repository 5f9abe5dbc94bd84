import {
	type ParsedScene,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
	sceneShots,
	tasksInTurn,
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
	/** Of the script that is made where the newest one doesn't go on with the draft. */
	newId: string
}

/** Two drafts that come at once go on with each other. */
const inTurn = tasksInTurn(1)

interface Change {
	before: ScriptRecord
	after: ScriptRecord
	/** Those before it. */
	shots: StoryboardProject['shots']
}

/** What people can take back in each storyboard, for as long as the app runs. */
const lastChanges = new WeakMap<Storyboard, Change>()

/** Puts a draft into the newest script, as it is at this moment, with all that people have made for its scenes. */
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
		// First what hangs on the scenes: when the app ends before the script is written, they are still to be read.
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

/** Puts the draft back that was there before the last one. Nothing that was read since is lost: its text brings it back. */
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

/** A change that the full disk refuses counts all the same, and is written later: the script has to go with it. */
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

/** Only of the scenes that the draft had changed: people have gone on with the others. */
function shotsBefore({ before, after, shots }: Change, project: StoryboardProject): StoryboardProject['shots'] {
	const changed = before.result.scenes.filter((scene) => !isAmong(after)(scene)).map(({ index }) => sceneId(index))
	const others = Object.entries(project.shots).filter(([id]) => !changed.includes(id))
	const former = changed.flatMap((id) => (shots[id] ? [[id, shots[id]] as const] : []))
	return Object.fromEntries([...others, ...former])
}
