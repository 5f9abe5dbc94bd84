import { readHeading } from '../scripts/headings'

/** Where a scene of the new draft was before. */
export interface Origin {
	/** Which of the earlier drafts, from 0. */
	draft: number
	place: number
	/** The text is the same, apart from what `readContent` leaves out. `false` if it was changed. */
	isSame: boolean
	/** The places of other scenes of that draft that are a part of this scene now. */
	joined?: number[]
}

/**
 * Finds where each scene of a new draft was in earlier drafts. New scenes get `undefined`.
 * - Scenes with the same text are looked for in one draft after another. If a draft has this text several times, the
 *   place nearest to the one after the last found scene is taken.
 * - Other scenes are looked for in the first two drafts. They count as changed if `likenessOf` finds them alike enough.
 * - Several scenes may lead back to one that was divided, and a joined scene may lead back to several.
 */
export function compareDrafts(
	texts: readonly string[],
	drafts: readonly (readonly string[])[],
): (Origin | undefined)[] {
	const scenes = texts.map(contentOf)
	const origins: (Origin | undefined)[] = texts.map(() => undefined)
	const contents = drafts.map((draft) => draft.map(contentOf))
	for (const [draft, former] of contents.entries()) findSame(scenes, former, draft, origins)
	for (const [draft, former] of contents.slice(0, 2).entries()) findChanged(scenes, former, draft, origins)
	return origins
}

/** Whether two scenes have the same heading. */
export const hasSameHeading = (one: string, other: string): boolean =>
	contentOf(one).heading === contentOf(other).heading

interface Content {
	heading: string
	/** The sentences, heading included. */
	lines: string[]
	/** The text below the heading. */
	said: string
	key: string
}

/**
 * Lines that screenplay software writes at page breaks, such as "(MORE)". They aren't compared, because page breaks
 * move from draft to draft.
 */
const PAGE_BREAK =
	/^[\s–—-]*(?:page\s*|第\s*)?\d{1,4}(?:\s*页)?[\s.–—-]*$|^\(?(?:more|continued)\)?[\s:]*(?:\(\d+\))?$|\(cont['’]?d\)$/i

/** The number of a heading. It isn't compared, because a new scene changes the numbers of later ones. */
const NUMBER =
	/^(?:第[\d零一二三四五六七八九十百]+[场章回集话篇卷幕部]|场[景次]?\s*[\d一二三四五六七八九十百]+|(?:scene|chapter|episode|ep)\s*\d+\w?)/i

/**
 * A page number at the beginning of a line, as in "第3页 客厅". It isn't compared, because texts that earlier releases have
 * stored may have a line break after it.
 */
const PAGE =
	/^(?:第\s*[\d一二三四五六七八九十百至到、–—~～-]+\s*页|跨页\s*[\d一二三四五六七八九十百]+|(?:pages?|pp?\.?|spread)\s*\d[\d–—~～-]*)(?:[\s:：、.]+|$)/i

/** What is compared of each text. Kept, because most scenes of a new draft have the same text as before. */
const known = new Map<string, Content>()
const MOST_KNOWN = 2000

function contentOf(text: string): Content {
	const content = known.get(text) ?? readContent(text)
	if (known.size >= MOST_KNOWN) known.clear()
	known.set(text, content)
	return content
}

/** Leaves out what isn't compared, such as spaces, most punctuation and the text before the heading. */
function readContent(text: string): Content {
	const written = text.split('\n').map((line) => line.trim())
	const start = written.findIndex((line) => readHeading(line)?.kind === 'scene')
	const [opening = '', ...body] = written.slice(Math.max(start, 0))
	const heading = bare((readHeading(opening)?.text ?? opening).replace(NUMBER, '').replace(PAGE, ''))
	const said = body
		.filter((line) => !PAGE_BREAK.test(line))
		.map((line) => line.replace(PAGE, ''))
		.join('\n')
	const lines = [heading, ...said.split(/\n|(?<=[.。！？!?；;])/).map(bare)].filter(Boolean)
	return { heading, lines, said, key: lines.join('') }
}

const bare = (text: string): string =>
	text
		.normalize('NFKC')
		.toLowerCase()
		.replace(/[^\p{L}\p{M}\p{N}?!]/gu, '')

function findSame(scenes: Content[], former: Content[], draft: number, origins: (Origin | undefined)[]): void {
	const placesOf = new Map<string, number[]>()
	for (const [place, { key }] of former.entries()) placesOf.set(key, [...(placesOf.get(key) ?? []), place])
	let expected = 0
	for (const [index, { key }] of scenes.entries()) {
		const places = placesOf.get(key)
		if (origins[index] || !places?.length) continue
		const place = places.toSorted((a, b) => Math.abs(a - expected) - Math.abs(b - expected))[0]!
		places.splice(places.indexOf(place), 1)
		origins[index] = { draft, place, isSame: true }
		expected = place + 1
	}
}

/**
 * How alike two scenes have to be (`likenessOf`) to count as one scene that was changed. Less is enough if the same
 * unchanged scene comes before both of them, or after both.
 */
const ENOUGH_BETWEEN_NEIGHBOURS = 0.5
const ENOUGH = 0.65

function findChanged(scenes: Content[], former: Content[], draft: number, origins: (Origin | undefined)[]): void {
	const kept = origins.map((origin) => (origin?.draft === draft ? origin.place : undefined))
	const stayed = former.map((_, place) => (kept.includes(place) ? place : undefined))
	const around = former.map((_, place) => neighboursOf(stayed, place))
	const pairs = scenes.flatMap((scene, index) => {
		if (origins[index]) return []
		const [before, after] = neighboursOf(kept, index)
		return former.flatMap((other, place) => {
			if (stayed[place] !== undefined) return []
			const [left, right] = around[place]!
			const isBetween = (before !== undefined && before === left) || (after !== undefined && after === right)
			const likeness = likenessOf(scene, other)
			const isEnough = likeness >= (isBetween ? ENOUGH_BETWEEN_NEIGHBOURS : ENOUGH)
			return isEnough ? { index, place, likeness: likeness + Number(isBetween), isPart: likeness >= ENOUGH } : []
		})
	})
	pairs.sort((a, b) => b.likeness - a.likeness)
	const taken = new Set<number>()
	for (const { index, place } of pairs) {
		if (origins[index] || taken.has(place)) continue
		taken.add(place)
		origins[index] = { draft, place, isSame: false }
	}
	for (const { index, place, isPart } of pairs) if (isPart) origins[index] ??= { draft, place, isSame: false }
	for (const { index, place, isPart } of pairs) {
		const origin = origins[index]!
		if (!isPart || taken.has(place) || origin.draft !== draft || origin.isSame) continue
		taken.add(place)
		origin.joined = [...(origin.joined ?? []), place]
	}
}

const neighboursOf = (places: (number | undefined)[], index: number) => [
	places.slice(0, index).findLast((place) => place !== undefined),
	places.slice(index + 1).find((place) => place !== undefined),
]

/** From 0 to 1. Under the same heading, single words count too, because the text may be one long sentence. */
function likenessOf(one: Content, other: Content): number {
	const lines = countCommon(one.lines, other.lines) / Math.min(countedLines(one), countedLines(other))
	if (one.heading !== other.heading) return lines
	const [words, others] = [wordsOf(one), wordsOf(other)]
	return Math.max(lines, countCommon(words, others) / Math.max(1, words.length, others.length))
}

/**
 * The number of lines, for `likenessOf`. At least 2 if there is a heading, so that a common heading alone makes no two
 * scenes fully alike.
 */
const countedLines = ({ heading, lines }: Content): number => Math.max(heading ? 2 : 1, lines.length)

/** The words of the text. Chinese text is divided into characters, because it has no spaces. */
const wordsOf = ({ said }: Content): string[] => said.match(/\p{Script=Han}|[\p{L}\p{N}]+/gu) ?? []

function countCommon(some: readonly string[], others: readonly string[]): number {
	const left = new Map<string, number>()
	for (const item of some) left.set(item, (left.get(item) ?? 0) + 1)
	return others.filter((item) => {
		const count = left.get(item) ?? 0
		left.set(item, count - 1)
		return count > 0
	}).length
}
