import { idEpisodeOf, type ParsedScene, type ParsedScript } from '#shared'
import type { Draft } from '../scripts/draft'
import type { DraftPlan } from './planDraft'

type Episodes = NonNullable<ParsedScript['episodes']>

/** The scene in another episode. The ids of its shots go on naming the one that it came to life in. */
export function inEpisode(scene: ParsedScene, epIndex: number | undefined): ParsedScene {
	if (scene.epIndex === epIndex) return scene
	const { idEpisode: _, epIndex: __, ...rest } = scene
	const named = idEpisodeOf(scene) - 1
	return { ...rest, ...(epIndex !== undefined && { epIndex }), ...(named !== (epIndex ?? 0) && { idEpisode: named }) }
}

/** Which episodes the draft's own become, and those after them. What is appended begins one. */
export function placeEpisodes(draft: Draft, { texts, replaced }: DraftPlan, titles: Episodes = []) {
	const episodesIn = (wanted: (part: number) => boolean) =>
		texts.flatMap(({ scenes }, part) => (wanted(part) ? scenes.map(({ epIndex }) => epIndex) : []))
	const before = episodesIn((part) => replaced.includes(part))
	const others = episodesIn((part) => !replaced.includes(part))
	const isAppended = texts.length > 0 && replaced.length === 0
	const first = isAppended ? lastOf(others) + 1 : Math.min(...before.map((epIndex) => epIndex ?? 0), lastOf(before))
	const isCounted = isAppended || before.some((epIndex) => epIndex !== undefined)
	const more = isAppended ? 0 : first + lastOf(draft.scenes.map(({ epIndex }) => epIndex)) - lastOf(before)
	const shifted = (epIndex: number) => (!isAppended && epIndex > lastOf(before) ? epIndex + more : epIndex)

	const own = (draft.episodes ?? []).map(({ index, title }) => ({ index: index + first, title }))
	const kept = titles
		.filter(({ index }) => others.some((epIndex = 0) => epIndex === index))
		.map(({ index, title }) => ({ index: shifted(index), title }))
		.filter(({ index }) => own.every((episode) => episode.index !== index))
	return {
		/** Of a scene of the draft. */
		episodeOf: (epIndex?: number) => (isCounted || epIndex !== undefined ? first + (epIndex ?? 0) : undefined),
		/** Of a scene of another text. */
		shift: (scene: ParsedScene) => (scene.epIndex === undefined ? scene : inEpisode(scene, shifted(scene.epIndex))),
		titles: [...kept, ...own].toSorted((a, b) => a.index - b.index),
	}
}

const lastOf = (episodes: readonly (number | undefined)[]): number =>
	episodes.reduce<number>((last, epIndex = 0) => Math.max(last, epIndex), 0)
