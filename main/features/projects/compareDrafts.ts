import { readHeading } from '../scripts/headings'

/** Where a scene was before. */
export interface Origin {
	/** Which of the earlier drafts, from 0. */
	draft: number
	place: number
	/** It says the same; else it was changed. */
	isSame: boolean
	/** Other places in that draft whose scenes are a part of this one by now. */
	joined?: number[]
}

/**
 * Which scene is which. A text is looked for in one draft after another, each at most once, and at the nearest place first;
 * what is left was changed when most of it still stands in a scene of the first draft, or of the second: what had been cut
 * may come back in other words. A scene that was divided is found for each of its parts, and scenes that were joined are
 * found for the whole.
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

/** Does the same line stand over both? */
export const hasSameHeading = (one: string, other: string): boolean =>
	contentOf(one).heading === contentOf(other).heading

interface Content {
	heading: string
	/** The sentences, heading included. */
	lines: string[]
	/** What stands below the heading. */
	said: string
	key: string
}

/** Screenplay software writes these where a page ends, and that is elsewhere in each draft. */
const PAGE_BREAK =
	/^[\s–—-]*(?:page\s*|第\s*)?\d{1,4}\s*页?[\s.–—-]*$|^\(?(?:more|continued)\)?[\s:]*(?:\(\d+\))?$|\(cont['’]?d\)$/i

/** Those after a new scene have others in the next draft. */
const NUMBER =
	/^(?:第[\d零一二三四五六七八九十百]+[场章回集话篇卷幕部]|场[景次]?\s*[\d一二三四五六七八九十百]+|(?:scene|chapter|episode|ep)\s*\d+\w?)/i

/** Earlier releases cut stories at their pages, and "第3页 客厅" behind the number. */
const PAGE =
	/^(?:第\s*[\d一二三四五六七八九十百至到、–—~～-]+\s*页|跨页\s*[\d一二三四五六七八九十百]+|(?:pages?|pp?\.?|spread)\s*\d[\d–—~～-]*)(?:[\s:：、.]+|$)/i

/** People change a scene or two, and are told at once what that means: the others are known from the last time. */
const known = new Map<string, Content>()
const MOST_KNOWN = 2000

function contentOf(text: string): Content {
	const content = known.get(text) ?? readContent(text)
	if (known.size >= MOST_KNOWN) known.clear()
	known.set(text, content)
	return content
}

/** Neither blanks and marks count, nor page breaks, nor what stands before the heading. */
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

/** How much must be alike: less between the same neighbours than anywhere else. */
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

/** From 0 to 1. Where one long sentence is all that stands below a heading, its words tell more. */
function likenessOf(one: Content, other: Content): number {
	const lines = countCommon(one.lines, other.lines) / Math.min(enoughOf(one), enoughOf(other))
	if (one.heading !== other.heading) return lines
	const [words, others] = [wordsOf(one), wordsOf(other)]
	return Math.max(lines, countCommon(words, others) / Math.max(1, words.length, others.length))
}

/** A heading alone tells nothing. */
const enoughOf = ({ heading, lines }: Content): number => Math.max(heading ? 2 : 1, lines.length)

/** Of Chinese the characters. */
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
