import { type Draft, toDraft } from '../scripts/draft'
import { compareDrafts } from './compareDrafts'
import { countIn, type Episode, episodesOf, linesOf, type Places, renewEpisodes, renewScene } from './episodes'
import { GAP, type ScriptText, textOfScene } from './scriptTexts'

interface CompleteDraft {
	draft: Draft
	/** The texts that it takes the place of; none where it belongs to none of them. */
	replaced: number[]
}

/**
 * People bring a text anew, or only some of its episodes, or a scene: those are put into the text that has them, unless
 * they are to stand alone.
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
	// A story that was once cut at its pages is one scene by now.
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
	// The last scene of one text would end with the title page of the next.
	const isTitlePage = ({ part, heading, scenes }: Episode) => part !== parts[0] && heading.length + scenes.length === 0
	const linesIn = (part: number) =>
		former
			.filter((episode) => episode.part === part && !isTitlePage(episode))
			.flatMap((episode) => renewed.get(episode) ?? linesOf(episode))
	const rawText = parts.map((part) => linesIn(part).join('\n')).join(GAP)
	return { draft: parts.length > 0 ? toDraft(rawText) : draft, replaced: parts }
}

/** Which scenes of the texts the draft has, and which of these texts it brings anew. */
function findOrigins({ scenes }: Draft, texts: readonly ScriptText[]) {
	const all = texts.flatMap(({ scenes }) => scenes.map(textOfScene))
	const origins = compareDrafts(
		scenes.map(({ text }) => text),
		[all],
	)
	const places = origins.map((origin) => origin?.place)
	return { places, isJoined: origins.some((origin) => origin?.joined), replaced: findReplaced(places, texts) }
}

/** The text that most scenes come from, and the others that the draft holds as well. */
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

/** From the first of the named parts to the last: what came before or after them stays as it is. */
const between = (named: readonly number[], parts: Iterable<number>): number[] =>
	[...parts].filter((part) => part >= Math.min(...named) && part <= Math.max(...named))

/** An episode that came alone belongs to the text before it, unless that has one of the same number: a season, say. */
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

/** It has half of what most of the episodes hold. */
function isWhole(places: Places, former: readonly Episode[]): boolean {
	const kept = former.filter((episode) => countIn(episode, places) >= episode.scenes.length / 2)
	return kept.length > former.length / 2
}

/** Another episode may begin with what was shown before. */
function isNext(own: readonly Episode[], former: readonly Episode[], places: Places): boolean {
	const isOther = own.every(({ number }) => number && former.every((episode) => episode.number !== number))
	return isOther && places.filter((place) => place !== undefined).length <= places.length / 2
}
