import { readHeading } from '../scripts/headings'
import { readSections, type Section } from '../scripts/sections'

/** A section of one of several texts. */
export interface Episode extends Section {
	/** Which text that is. */
	part: number
	/** Which scenes of all are its own: those before `to`. */
	from: number
	to: number
	/** By an earlier release, in scenes that its text doesn't have any more. */
	wasCut?: boolean
}

interface SplitText {
	rawText: string
	scenes: readonly string[]
	/** Of an episode whose heading isn't written. */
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

/** Where each scene of a draft was before, if it was there. */
export type Places = readonly (number | undefined)[]

export const countIn = ({ from, to }: Episode, places: Places): number =>
	places.filter((place) => place !== undefined && place >= from && place < to).length

/** The lines of the episode that has the scene, with that as it is now. */
export function renewScene(scene: string[], place: number, former: readonly Episode[]): Map<Episode, string[]> {
	const episode = former.find(({ to }) => place < to)!
	const before = episode.scenes[place - episode.from]!
	const [opening = ''] = before
	const isHeadless = readHeading(opening) && !readHeading(scene[0] ?? '')
	const scenes = episode.scenes.with(place - episode.from, inPlaceOf(before, isHeadless ? [opening, ...scene] : scene))
	return new Map([[episode, linesOf({ ...episode, scenes })]])
}

/**
 * The lines that stand in place of former episodes. Each new one follows the one with the number before, or else the one
 * that it follows in its own text.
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

/** The blank lines that end it stay. */
const inPlaceOf = (before: readonly string[], now: readonly string[]): string[] => [
	...withoutEnd(now),
	...before.slice(withoutEnd(before).length),
]

const withoutEnd = (lines: readonly string[]): string[] =>
	lines.slice(0, lines.findLastIndex((line) => line.trim()) + 1)
