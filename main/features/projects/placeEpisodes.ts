import { idEpisodeOf, type ParsedScene, type ParsedScript } from '#shared'
import type { Draft } from '../scripts/draft'
import type { DraftPlan } from './planDraft'

type Episodes = NonNullable<ParsedScript['episodes']>

interface PlacedEpisodes {
	/** The episode index of each scene of the draft. */
	own: (number | undefined)[]
	/** The new index of an episode that belongs to another text. */
	shift(epIndex: number): number
	titles: Episodes
}

/**
 * Decides to which episode each scene of the draft belongs, and renumbers the episodes after the draft if needed. An
 * appended draft begins a new episode.
 */
export function placeEpisodes(
	draft: Draft,
	{ texts, replaced, scenes }: DraftPlan,
	titles: Episodes = [],
): PlacedEpisodes {
	const episodesIn = (isMeant: (part: number) => boolean) =>
		texts.flatMap((text, part) => (isMeant(part) ? text.scenes.map(({ epIndex }) => epIndex) : []))
	const others = episodesIn((part) => !replaced.includes(part))
	const before = episodesIn((part) => replaced.includes(part))
	const isIn = (list: readonly (number | undefined)[]) => (episode: Episodes[number]) =>
		list.some((epIndex = 0) => epIndex === episode.index)

	// Each text that was appended to a script has begun a new episode. If a draft without episode headings replaces
	// several of them, each scene stays in its episode, and a new scene joins the episode of the scene before it.
	const wereJoined = new Set(before).size > 1 && !titles.some(isIn(before))
	if (!draft.episodes && (replaced.length > 1 || wereJoined)) {
		let last: number | undefined
		const own = scenes.map((scene) => {
			if (scene.before?.from === 'present') last = scene.before.scene.epIndex
			return last
		})
		return { own, shift: (epIndex) => epIndex, titles: titles.filter(isIn([...others, ...own])) }
	}

	const isAppended = texts.length > 0 && replaced.length === 0
	const first = isAppended ? lastOf(others) + 1 : Math.min(...before.map((epIndex = 0) => epIndex), lastOf(before))
	const isCounted = isAppended || before.some((epIndex) => epIndex !== undefined)
	const end = isAppended ? Number.POSITIVE_INFINITY : lastOf(before)
	const more = first + lastOf(draft.scenes.map(({ epIndex }) => epIndex)) - end
	const shift = (epIndex: number) => (epIndex > end ? epIndex + more : epIndex)

	const named = (draft.episodes ?? []).map(({ index, title }) => ({ index: index + first, title }))
	const kept = titles.filter(isIn(others)).map(({ index, title }) => ({ index: shift(index), title }))
	const isNamed = isIn(named.map(({ index }) => index))
	return {
		own: draft.scenes.map(({ epIndex }) => (isCounted || epIndex !== undefined ? first + (epIndex ?? 0) : undefined)),
		shift,
		titles: [...kept.filter((episode) => !isNamed(episode)), ...named].toSorted((a, b) => a.index - b.index),
	}
}

const lastOf = (episodes: readonly (number | undefined)[]): number =>
	episodes.reduce<number>((last, epIndex = 0) => Math.max(last, epIndex), 0)

/** Moves a scene to another episode. The ids of its shots keep the number of the episode in which the scene began. */
export function moveToEpisode(scene: ParsedScene, epIndex: number | undefined): ParsedScene {
	if (scene.epIndex === epIndex) return scene
	const { idEpisode: _, epIndex: __, ...rest } = scene
	const named = idEpisodeOf(scene) - 1
	return { ...rest, ...(epIndex !== undefined && { epIndex }), ...(named !== (epIndex ?? 0) && { idEpisode: named }) }
}
