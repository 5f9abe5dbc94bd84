import type { ScriptRecord, StoryboardProject } from '#shared'
import type { DraftPlan, PlannedScene } from './planDraft'

/**
 * The index of each scene of the draft, which its id is made from. A scene keeps its index unless another scene has it.
 * New scenes get indexes that no scene has ever had. Only the indexes of another screenplay, of which no scene is
 * known, begin at 0.
 */
export function giveIndexes(
	{ scenes, texts, replaced }: DraftPlan,
	scripts: readonly ScriptRecord[],
	{ shotNumbers }: StoryboardProject,
): number[] {
	if (texts.length === 0 && scenes.every(({ before }) => !before)) return scenes.map((_, place) => place)
	const others = texts.flatMap((text, part) => (replaced.includes(part) ? [] : text.scenes))
	const taken = new Set(others.map(({ index }) => index))
	const given = new Map<PlannedScene, number>()
	const keepThose = (from: NonNullable<PlannedScene['before']>['from']) => {
		for (const planned of scenes) {
			const { before } = planned
			if (before?.from !== from || taken.has(before.scene.index)) continue
			taken.add(before.scene.index)
			given.set(planned, before.scene.index)
		}
	}
	keepThose('present')
	keepThose('former')
	// The indexes of scenes that were dropped from the script stay taken, because these scenes may come back.
	if (texts.length > 0) for (const index of indexesOf(scripts[0]!)) taken.add(index)
	keepThose('elsewhere')

	const numbered = Object.keys(shotNumbers).map((id) => Number(/^S(\d+)$/.exec(id)?.[1] ?? 0) - 1)
	let last = [...scripts.flatMap(indexesOf), ...numbered].reduce((highest, index) => Math.max(highest, index), -1)
	return scenes.map((planned) => given.get(planned) ?? ++last)
}

const indexesOf = ({ result, former = [] }: ScriptRecord): number[] =>
	[...result.scenes, ...former].map(({ index }) => index)
