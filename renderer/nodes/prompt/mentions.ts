import { unique } from '../nodeFields'
import type { AssetKind, NamedReference } from '../references/upstreamAssets'

/** "@" refers to something by its name, "/" names a command. Both are plain text in the prompt. */
export type Trigger = '@' | '/'

export interface MentionQuery {
	/** Where the trigger stands. */
	start: number
	query: string
}

const BLANK = /\s/
/**
 * What may precede a trigger inside a text. Chinese and Japanese texts have no spaces before an "@". A "/" may also
 * separate two words, so it only counts after white space.
 */
const BEFORE_TRIGGER: Record<Trigger, RegExp> = { '@': /[\s\p{sc=Han}\u3000-\u30ff\uff00-\uff65]/u, '/': BLANK }

/** The query that is being typed before the caret. `undefined` if there is none, or if `BEFORE_TRIGGER` forbids it. */
export function findMentionQuery(text: string, caret: number, trigger: Trigger): MentionQuery | undefined {
	const end = Math.min(Math.max(caret, 0), text.length)
	for (let at = end - 1; at >= 0 && !BLANK.test(text[at]!); at--) {
		if (text[at] !== trigger) continue
		return at === 0 || BEFORE_TRIGGER[trigger].test(text[at - 1]!)
			? { start: at, query: text.slice(at + 1, end) }
			: undefined
	}
	return undefined
}

/**
 * Replaces a part of the text by a trigger, a name and a space, and puts the caret after that space. Another space
 * separates the trigger from a word right before it.
 */
export function applyMention(text: string, start: number, end: number, name: string, trigger: Trigger) {
	const gap = start > 0 && !BLANK.test(text[start - 1]!) ? ' ' : ''
	const before = `${text.slice(0, start)}${gap}${trigger}${name} `
	return { text: before + text.slice(end), caret: before.length }
}

export const matchesQuery = (name: string, query: string): boolean => name.toLowerCase().includes(query.toLowerCase())

export interface TextRun {
	text: string
	/** The kind of the file that the run mentions. `undefined` for plain text. */
	kind?: AssetKind
}

/** Matches a mention such as "@Image1". The group is the name without the "@". */
export const MENTION = /@((?:Image|Video|Audio)\d+)/

/** The mentions in a text for which there is no reference, each once. */
export function findMissingMentions(text: string, references: readonly Pick<NamedReference, 'name'>[]): string[] {
	const mentioned = text.split(MENTION).filter((_, index) => index % 2 === 1)
	return unique(mentioned.filter((wanted) => !references.some(({ name }) => name === wanted))).map((name) => `@${name}`)
}

/** Splits the text into runs for drawing. If there is an "Image10", "@Image10" mentions that and not "Image1". */
export function splitMentionSegments(
	text: string,
	references: readonly Pick<NamedReference, 'name' | 'kind'>[],
): TextRun[] {
	const longestFirst = references.filter(({ name }) => name).sort((a, b) => b.name.length - a.name.length)
	const runs: TextRun[] = []
	let plainFrom = 0
	const endPlainRun = (end: number) => {
		if (end > plainFrom) runs.push({ text: text.slice(plainFrom, end) })
	}
	for (let at = text.indexOf('@'); at >= 0; at = text.indexOf('@', Math.max(at + 1, plainFrom))) {
		const mentioned = longestFirst.find(({ name }) => text.startsWith(name, at + 1))
		if (!mentioned) continue
		endPlainRun(at)
		plainFrom = at + 1 + mentioned.name.length
		runs.push({ text: text.slice(at, plainFrom), kind: mentioned.kind })
	}
	endPlainRun(text.length)
	return runs
}
