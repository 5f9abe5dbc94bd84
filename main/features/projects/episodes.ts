import { readHeading } from '../scripts/headings'
import { readSections, type Section } from '../scripts/sections'

/** An episode or chapter, and where it is in a script that consists of several texts. */
export interface Episode extends Section {
	/** The index of the text. */
	part: number
	/** The section has the scenes from `from` up to the one before `to`, counted through all texts. */
	from: number
	to: number
	/** An earlier release divided this text into scenes that aren't found in it any more. */
	wasCut?: boolean
}

interface SplitText {
	rawText: string
	scenes: readonly string[]
	/** The number of an episode that has no heading in the text. */
	number?: number
}

export function episodesOf(texts: readonly SplitText[]): Episode[] {
	let to = 0
	return texts.flatMap(({ rawText, scenes, number }, part) =>
		sectionsOf(rawText, scenes).map((section) => {
			const from = to
			to += section.scenes.length
			return { ...section, number: section.heading.length > 0 ? section.number : number, part, from, to }
		}),
	)
}

function sectionsOf(rawText: string, scenes: readonly string[]): (Section & Pick<Episode, 'wasCut'>)[] {
	const sections = readSections(rawText)
	const count = sections.reduce((sum, { scenes }) => sum + scenes.length, 0)
	if (count === scenes.length) return sections
	return [{ heading: [], lead: [], scenes: scenes.map((text) => text.split('\n')), wasCut: true }]
}

export const linesOf = ({ heading, lead, scenes }: Section): string[] => [...heading, ...lead, ...scenes.flat()]

/** For each scene of a draft, its place in the former texts. `undefined` for a new scene. */
export type Places = readonly (number | undefined)[]

export const countIn = ({ from, to }: Episode, places: Places): number =>
	places.filter((place) => place !== undefined && place >= from && place < to).length

/** Puts the new text of a scene into its episode. Returns the episode with its new lines. */
export function renewScene(scene: string[], place: number, former: readonly Episode[]): Map<Episode, string[]> {
	const episode = former.find(({ to }) => place < to)!
	const before = episode.scenes[place - episode.from]!
	const [opening = ''] = before
	const isHeadless = readHeading(opening) && !readHeading(scene[0] ?? '')
	const scenes = episode.scenes.with(place - episode.from, inPlaceOf(before, isHeadless ? [opening, ...scene] : scene))
	return new Map([[episode, linesOf({ ...episode, scenes })]])
}

/**
 * Returns the former episodes that a draft changes, each with its new lines. The lines of a new episode are added to
 * those of the former one that it follows. If possible, this is the last one with a lower number.
 */
export function renewEpisodes(
	own: readonly Episode[],
	former: readonly Episode[],
	places: Places,
): Map<Episode, string[]> {
	const renewed = new Map<Episode, string[]>()
	const homes = own.map((episode) => {
		const home = findFormer(episode, former, places.slice(episode.from, episode.to))
		if (!home || renewed.has(home)) return undefined
		renewed.set(home, inPlaceOf(linesOf(home), linesOf(withHeading(episode, home))))
		return home
	})
	const [first] = renewed.keys()
	if (!first) return renewed
	let last = former.findLast(({ part, to }) => part === first.part && to <= first.from) ?? first
	for (const [at, episode] of own.entries()) {
		const home = homes[at]
		last = home ?? findEarlier(episode, former, last.part) ?? last
		const lines = renewed.get(last) ?? linesOf(last)
		if (!home) renewed.set(last, inPlaceOf(lines, [...withoutEnd(lines), '', ...linesOf(episode)]))
	}
	return renewed
}

function findFormer({ number, scenes }: Episode, former: readonly Episode[], places: Places): Episode | undefined {
	const found = former
		.map((episode) => ({ episode, count: countIn(episode, places) }))
		.filter(({ episode, count }) =>
			number === undefined ? count >= scenes.length / 2 : count > 0 && episode.number === number,
		)
	return found.toSorted((a, b) => b.count - a.count)[0]?.episode
}

const findEarlier = ({ number = 0 }: Episode, former: readonly Episode[], part: number): Episode | undefined =>
	former.findLast((episode) => episode.part === part && episode.number !== undefined && episode.number < number)

const withHeading = (episode: Episode, { heading, lead }: Episode): Episode =>
	episode.heading.length > 0
		? episode
		: { ...episode, heading, lead: withoutEnd(episode.lead).length > 0 ? episode.lead : lead }

/** The new lines, followed by the blank lines that ended the old ones. */
const inPlaceOf = (before: readonly string[], now: readonly string[]): string[] => [
	...withoutEnd(now),
	...before.slice(withoutEnd(before).length),
]

const withoutEnd = (lines: readonly string[]): string[] =>
	lines.slice(0, lines.findLastIndex((line) => line.trim()) + 1)
