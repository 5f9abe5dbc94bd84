import { type ParsedScene, type ScriptRecord, UNREAD } from '#shared'
import type { Draft, DraftScene } from '../scripts/draft'
import { compareDrafts } from './compareDrafts'
import { completeDraft } from './completeDraft'
import { type ScriptText, textOfScene, textsOf } from './scriptTexts'

/** A scene as it was before. */
interface KnownScene {
	scene: ParsedScene
	/** In the text that this draft takes the place of, in a former draft of the same script, or elsewhere. */
	from: 'present' | 'former' | 'elsewhere'
	/** The script whose edits are its own. Without one, its shots are as people had left them. */
	scriptId?: string
}

export interface PlannedScene extends DraftScene {
	before?: KnownScene & {
		isSame: boolean
		/** Scenes of the newest script that are a part of this one by now. */
		joined: ParsedScene[]
	}
	mustBeRead: boolean
}

/** What becomes of the scenes that are there when a draft comes. */
export interface DraftPlan {
	/** With all that stands around it in the text that it was a part of. */
	draft: Draft
	/** The texts of the newest script, which the draft joins. None when another screenplay begins. */
	texts: ScriptText[]
	/** Those of them that it takes the place of; none when it is appended. */
	replaced: number[]
	scenes: PlannedScene[]
	/** Scenes that the draft lacks, also in other words. */
	gone: ParsedScene[]
}

export interface DraftOptions {
	/** Goes on after the scenes of the newest script, or does so when that has none of the draft's. */
	append?: boolean | 'others'
	/** Also what nobody has changed of what people bring. */
	readAll?: boolean
	/** The newest script stays as it is, and a new one goes on with it. */
	anew?: boolean
}

/** `scripts` are those so far, newest first. */
export function planDraft(brought: Draft, scripts: readonly ScriptRecord[], options: DraftOptions = {}): DraftPlan {
	const [newest, ...older] = scripts
	const known = newest ? textsOf(newest, older) : []
	const { draft, replaced } =
		options.append === true ? { draft: brought, replaced: [] } : completeDraft(brought, known, options.anew)
	const written = draft.scenes.map(({ text }) => text)
	// Below a heading that it came without, say.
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

/** A scene that comes back as it had been has its shots of then, and what was made since for those of its parts. */
function withParts(scene: PlannedScene, left: ParsedScene[]): PlannedScene {
	const { before, text } = scene
	if (!before?.isSame || before.from === 'present') return scene
	const origins = compareDrafts(left.map(textOfScene), [[text]])
	return { ...scene, before: { ...before, joined: left.filter((_, index) => origins[index]) } }
}

/** What a script had in former drafts, and what else it has. */
function knownScenes({ id, result, former = [] }: ScriptRecord, present: ParsedScene[], isNewest: boolean) {
	const seen = new Set(result.scenes.map(({ index }) => index))
	const left = former.map((scene): KnownScene => {
		// Only the last one that had the id still has the edits.
		const isLast = !seen.has(scene.index)
		seen.add(scene.index)
		return { scene, from: isNewest ? 'former' : 'elsewhere', scriptId: isLast ? id : undefined }
	})
	const others = result.scenes.filter((scene) => !present.includes(scene))
	return [left, others.map((scene): KnownScene => ({ scene, from: 'elsewhere', scriptId: id }))]
}
