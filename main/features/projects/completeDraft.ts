import { type Draft, toDraft } from '../scripts/draft'
import { compareDrafts } from './compareDrafts'
import { countIn, type Episode, episodesOf, linesOf, type Places, renewEpisodes, renewScene } from './episodes'
import { GAP, type ScriptText, textOfScene } from './scriptTexts'

interface CompleteDraft {
	draft: Draft
	/** The indexes of the texts that the draft replaces. Empty if it belongs to none of them. */
	replaced: number[]
}

/**
 * Finds the texts that a draft replaces. If the user brings only a few episodes or a single scene, the draft is
 * completed with the rest of these texts. With `isAlone` it stays as it is.
 */
export function completeDraft(draft: Draft, texts: readonly ScriptText[], isAlone = false): CompleteDraft {
	const { places, isJoined, replaced } = findOrigins(draft, texts)
	if (isAlone || replaced.length === 0) return { draft, replaced }

	const own = episodesOf([{ rawText: draft.rawText, scenes: draft.scenes.map(({ text }) => text) }]).filter(
		({ scenes }) => scenes.length > 0,
	)
	const former = episodesOf(
		texts.map(({ rawText, scenes }) => {
			return { rawText, scenes: scenes.map(textOfScene), number: (scenes[0]?.epIndex ?? 0) + 1 }
		}),
	)
	// Earlier releases divided stories into one scene per page. A draft that joins such scenes counts as the whole story.
	if (isJoined && former.some(({ part, wasCut }) => wasCut && replaced.includes(part))) return { draft, replaced }
	const meant = joinSeries(former.filter(({ scenes }) => scenes.length > 0))
		.filter((series) => series.some(({ part }) => replaced.includes(part)))
		.flat()
	if (isWhole(places, meant) && !isNext(own, meant, places))
		return { draft, replaced: between(replaced, new Set(meant.map(({ part }) => part))) }

	const [{ heading, scenes }] = own as [Episode]
	const isScene = places.length === 1 && heading.length === 0
	const renewed = isScene ? renewScene(scenes[0]!, places[0]!, former) : renewEpisodes(own, former, places)
	const renewedParts = [...renewed.keys()].map(({ part }) => part)
	const parts = between(renewedParts, texts.keys())
	// The title page of a later text is left out, because it would become the end of the scene before it.
	const isTitlePage = ({ part, heading, scenes }: Episode) => part !== parts[0] && heading.length + scenes.length === 0
	const linesIn = (part: number) =>
		former
			.filter((episode) => episode.part === part && !isTitlePage(episode))
			.flatMap((episode) => renewed.get(episode) ?? linesOf(episode))
	const rawText = parts.map((part) => linesIn(part).join('\n')).join(GAP)
	return { draft: parts.length > 0 ? toDraft(rawText) : draft, replaced: parts }
}

/** Finds where each scene of the draft is in the texts, and which of these texts the draft replaces. */
function findOrigins({ scenes }: Draft, texts: readonly ScriptText[]) {
	const all = texts.flatMap(({ scenes }) => scenes.map(textOfScene))
	const origins = compareDrafts(
		scenes.map(({ text }) => text),
		[all],
	)
	const places = origins.map((origin) => origin?.place)
	return { places, isJoined: origins.some((origin) => origin?.joined), replaced: findReplaced(places, texts) }
}

/**
 * Returns the indexes of the texts that the draft replaces. These are the text with which it shares the most scenes,
 * and any other text of which it has more than half of the scenes.
 */
function findReplaced(places: Places, texts: readonly ScriptText[]): number[] {
	const partOf = texts.flatMap(({ scenes }, part) => scenes.map(() => part))
	const found = [...new Set(places)].flatMap((place) => (place === undefined ? [] : partOf[place]!))
	const counts = texts.map((_, part) => found.filter((other) => other === part).length)
	const most = Math.max(...counts)
	return texts.flatMap(({ scenes }, part) => {
		const count = counts[part]!
		return count > 0 && (part === counts.indexOf(most) || count > scenes.length / 2) ? part : []
	})
}

/** All parts from the first named one to the last. The parts before and after them stay as they are. */
const between = (named: readonly number[], parts: Iterable<number>): number[] =>
	[...parts].filter((part) => part >= Math.min(...named) && part <= Math.max(...named))

/**
 * Groups episodes into series. A text continues the series before it if it is a single episode, and if its heading has
 * a number that this series lacks. A new season repeats numbers, so it begins another series.
 */
function joinSeries(episodes: readonly Episode[]): Episode[][] {
	const series: Episode[][] = []
	for (const part of new Set(episodes.map((episode) => episode.part))) {
		const own = episodes.filter((episode) => episode.part === part)
		const last = series.at(-1)
		const isNext = ({ heading, number }: Episode) =>
			heading.length > 0 && number !== undefined && !last?.some((episode) => episode.number === number)
		if (last && own.length === 1 && own.every(isNext)) last.push(...own)
		else series.push(own)
	}
	return series
}

/** Whether the draft counts as the whole text. It does if it has at least half of the scenes of most episodes. */
function isWhole(places: Places, former: readonly Episode[]): boolean {
	const kept = former.filter((episode) => countIn(episode, places) >= episode.scenes.length / 2)
	return kept.length > former.length / 2
}

/** Whether the draft has only new episodes. Up to half of its scenes may be known, as in a recap. */
function isNext(own: readonly Episode[], former: readonly Episode[], places: Places): boolean {
	const isOther = own.every(({ number }) => number && former.every((episode) => episode.number !== number))
	return isOther && places.filter((place) => place !== undefined).length <= places.length / 2
}
