import {
	frameKey,
	type ParsedScene,
	type SceneEdits,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
	sceneShots,
	UNREAD,
	unique,
} from '#shared'
import type { ReadScene } from '../scripts/readScenes'
import { giveIndexes } from './giveIndexes'
import { moveToEpisode, placeEpisodes } from './placeEpisodes'
import { type PlacedScene, placeScene, SLOTS } from './placeScene'
import type { DraftPlan } from './planDraft'
import { joinTexts, type ScriptText } from './scriptTexts'
import { withNumbers } from './shotNumbers'

type Media = Pick<StoryboardProject, 'storyboardFrames' | 'storyboardVariants'>

export interface PlacedDraft extends Media, Pick<StoryboardProject, 'shotNumbers'> {
	script: Omit<ScriptRecord, 'id' | 'createdAt' | 'updatedAt'>
	/** The user's edits of the draft's scenes. */
	edits: SceneEdits
}

interface Given {
	plan: DraftPlan
	/** The model's answers for the scenes that had to be read, by the text of the scene. */
	read: ReadonlyMap<string, ReadScene>
	project: StoryboardProject
	/** Newest first. */
	scripts: readonly ScriptRecord[]
	now: number
}

/**
 * Puts the draft's scenes into the newest script, or into a new one. Shots that still fit stay, with their pictures and
 * films.
 */
export function placeDraft({ plan, read, project, scripts, now }: Given): PlacedDraft {
	const newest = plan.texts.length > 0 ? scripts[0] : undefined
	const episodes = placeEpisodes(plan.draft, plan, newest?.result.episodes)
	const indexes = giveIndexes(plan, scripts, project)
	const placed = plan.scenes.map((planned, place) =>
		placeScene(planned, {
			index: indexes[place]!,
			epIndex: episodes.own[place],
			answer: planned.mustBeRead ? read.get(planned.text) : undefined,
			project,
			now,
		}),
	)
	const { scenes, ...texts } = joinTexts(
		replaceTexts(plan, { rawText: plan.draft.rawText, scenes: placed.map(({ scene }) => scene) }, episodes.shift),
	)
	const { titles } = episodes
	const result = { title: 'Screenplay', ...newest?.result, scenes, episodes: titles.length > 0 ? titles : undefined }
	return {
		script: { ...texts, result, former: newest && formerScenes(plan, placed, newest, project) },
		edits: {
			shots: joinAll(placed.map(({ edits }) => edits.shots)),
			scenePromptTags: joinAll(placed.map(({ edits }) => edits.scenePromptTags)),
			sceneFieldRoutes: joinAll(placed.map(({ edits }) => edits.sceneFieldRoutes)),
		},
		shotNumbers: placed.reduce((numbers, { scene: { index, shots }, edits }) => {
			const id = sceneId(index)
			return withNumbers(withNumbers(numbers, id, shots), id, edits.shots[id] ?? [])
		}, project.shotNumbers),
		...copyMedia(
			project,
			placed.flatMap(({ copied }) => copied),
		),
	}
}

const joinAll = <Value>(records: Record<string, Value>[]): Record<string, Value> => Object.assign({}, ...records)

function replaceTexts({ texts, replaced }: DraftPlan, own: ScriptText, shift: (epIndex: number) => number) {
	const shifted = (scene: ParsedScene) =>
		scene.epIndex === undefined ? scene : moveToEpisode(scene, shift(scene.epIndex))
	const others = texts.map(({ rawText, scenes }, part) =>
		part === replaced[0] ? own : { rawText, scenes: scenes.map(shifted) },
	)
	return replaced.length > 0 ? others.filter((_, part) => !replaced.slice(1).includes(part)) : [...others, own]
}

/**
 * The scenes that this draft and earlier ones have dropped or changed, as they were. They are kept because their text
 * may come back.
 */
function formerScenes(
	{ texts, replaced }: DraftPlan,
	placed: PlacedScene[],
	{ former = [] }: ScriptRecord,
	project: StoryboardProject,
) {
	const stay = new Set(placed.flatMap(({ stays }) => stays ?? []))
	const left = replaced
		.flatMap((part) => texts[part]!.scenes)
		.filter((scene) => !stay.has(scene) && scene.summary !== UNREAD)
		.map((scene) => ({ ...scene, shots: sceneShots(scene, project.shots) }))
	return [...left, ...former.filter((scene) => !stay.has(scene))]
}

function copyMedia({ storyboardFrames, storyboardVariants }: Media, copied: PlacedScene['copied']): Media {
	const keys = copied.flatMap(({ from, to }) =>
		SLOTS.map((slot) => [frameKey(from, slot), frameKey(to, slot)] as const),
	)
	const frames = Object.fromEntries(
		keys.flatMap(([from, to]) => (from in storyboardFrames ? [[to, storyboardFrames[from]!]] : [])),
	)
	const variants = { ...storyboardVariants }
	for (const [from, to] of keys) {
		const candidates = unique([to, from].flatMap((key) => [...(variants[key] ?? []), storyboardFrames[key]]))
		if (candidates.length > 0) variants[to] = candidates
	}
	// A copied picture never replaces the one that is in the slot. It becomes a candidate for this slot.
	return { storyboardFrames: { ...frames, ...storyboardFrames }, storyboardVariants: variants }
}
