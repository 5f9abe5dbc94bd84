import { type ParsedScene, type ScriptRecord, UNREAD } from '#shared'
import type { Draft, DraftScene } from '../scripts/draft'
import { compareDrafts } from './compareDrafts'
import { completeDraft } from './completeDraft'
import { type ScriptText, textOfScene, textsOf } from './scriptTexts'

/** An existing scene, to which a scene of the draft may correspond. */
interface KnownScene {
	scene: ParsedScene
	/**
	 * `present`: in a text that the draft replaces. `former`: in an earlier draft of the newest script. `elsewhere`: in
	 * any other text or script.
	 */
	from: 'present' | 'former' | 'elsewhere'
	/** The script with which the user's edits of this scene are stored. `undefined` if `scene` itself contains them. */
	scriptId?: string
}

export interface PlannedScene extends DraftScene {
	before?: KnownScene & {
		isSame: boolean
		/** Scenes of the newest script whose text is a part of this scene now. */
		joined: ParsedScene[]
	}
	mustBeRead: boolean
}

/** How a draft is put into the newest script, and which existing scenes it keeps, changes or drops. */
export interface DraftPlan {
	/**
	 * The draft. If `completeDraft` takes it for a part of a text, such as one episode, the rest of that text was added.
	 */
	draft: Draft
	/** The texts of the newest script. Empty if the draft neither replaces one of them nor is appended. */
	texts: ScriptText[]
	/** The indexes in `texts` of the texts that the draft replaces. Empty if the draft is appended. */
	replaced: number[]
	scenes: PlannedScene[]
	/**
	 * Scenes of the replaced texts that the draft doesn't have any more. If it has joined two scenes, one of them is
	 * gone.
	 */
	gone: ParsedScene[]
}

export interface DraftOptions {
	/** `true` appends the draft to the newest script, `'others'` only if it replaces none of that script's texts. */
	append?: boolean | 'others'
	/** A model reads all scenes that the user brings, even unchanged ones. */
	readAll?: boolean
	/** The result is stored as a new script, and the newest one stays as it is. */
	anew?: boolean
}

/** Compares a draft with the existing scripts, which come newest first, and plans how to put it in. */
export function planDraft(brought: Draft, scripts: readonly ScriptRecord[], options: DraftOptions = {}): DraftPlan {
	const [newest, ...older] = scripts
	const known = newest ? textsOf(newest, older) : []
	const { draft, replaced } =
		options.append === true ? { draft: brought, replaced: [] } : completeDraft(brought, known, options.anew)
	const written = draft.scenes.map(({ text }) => text)
	// The ends are compared, because `completeDraft` may have put the former heading above the scene.
	const isBrought = (text: string) => brought.scenes.some((scene) => text.endsWith(scene.text))
	const present = replaced.flatMap((part) => known[part]!.scenes)

	const drafts: KnownScene[][] = [
		present.map((scene) => ({ scene, from: 'present', scriptId: newest!.id })),
		...scripts.flatMap((script) => knownScenes(script, present, script === newest)),
	]
	const origins = compareDrafts(
		written,
		drafts.map((scenes) => scenes.map(({ scene }) => textOfScene(scene))),
	)
	const scenes = draft.scenes.map((scene, index): PlannedScene => {
		const origin = origins[index]
		if (!origin) return { ...scene, mustBeRead: true }
		const former = drafts[origin.draft]!
		const joined = origin.draft === 0 ? (origin.joined ?? []).map((place) => former[place]!.scene) : []
		const before = { ...former[origin.place]!, isSame: origin.isSame, joined }
		const isWanted = options.readAll && isBrought(scene.text)
		return { ...scene, before, mustBeRead: isWanted || !before.isSame || before.scene.summary === UNREAD }
	})
	const stay = new Set(scenes.map(({ before }) => before?.scene))
	const left = present.filter((scene) => !stay.has(scene))
	const back = new Set(scenes.flatMap(({ before }) => (before?.from === 'former' ? before.scene.index : [])))
	return {
		draft,
		texts: options.append || replaced.length > 0 ? known : [],
		replaced,
		scenes: scenes.map((scene) => withParts(scene, left)),
		gone: left.filter(({ index }) => !back.has(index)),
	}
}

/**
 * A scene that comes back from an earlier draft has its shots from then. The present scenes that it replaces become
 * `joined`, so that it can take over what was made for them.
 */
function withParts(scene: PlannedScene, left: ParsedScene[]): PlannedScene {
	const { before, text } = scene
	if (!before?.isSame || before.from === 'present') return scene
	const origins = compareDrafts(left.map(textOfScene), [[text]])
	return { ...scene, before: { ...before, joined: left.filter((_, index) => origins[index]) } }
}

/** Two lists: the scenes from former drafts of a script, and its own scenes that aren't in `present`. */
function knownScenes({ id, result, former = [] }: ScriptRecord, present: ParsedScene[], isNewest: boolean) {
	const seen = new Set(result.scenes.map(({ index }) => index))
	const left = former.map((scene): KnownScene => {
		// Edits are stored by scene id, so they belong to the last scene that had this id.
		const isLast = !seen.has(scene.index)
		seen.add(scene.index)
		return { scene, from: isNewest ? 'former' : 'elsewhere', scriptId: isLast ? id : undefined }
	})
	const others = result.scenes.filter((scene) => !present.includes(scene))
	return [left, others.map((scene): KnownScene => ({ scene, from: 'elsewhere', scriptId: id }))]
}
