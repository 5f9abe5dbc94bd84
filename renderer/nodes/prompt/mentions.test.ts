/*
 * Checks the text side of mentions on plain strings and caret offsets: finding a half-typed name,
 * completing it, and splitting finished text into runs. No board or field is involved.
 */
import { expect, test } from 'vitest'
import { applyMention, findMentionQuery, splitMentionSegments, type Trigger } from './mentions'

/** Returns the name that is being typed. The `|` marks the caret. */
const queryIn = (marked: string, trigger: Trigger = '@') =>
	findMentionQuery(marked.replace('|', ''), marked.indexOf('|'), trigger)

// An empty query differs from `undefined`: a bare "@" already asks for names, while a blank before
// the caret ends the search. Letters after the caret don't count.
test.each<[marked: string, query: string | undefined, trigger?: Trigger]>([
	['a cat @Im| and more', 'Im'],
	['@|', ''],
	['line\n@im|age', 'im'],
	['a cat @Im |', undefined],
	['mail me@home|', undefined],
	['她走过@im|', 'im'],
	['和/或|', undefined, '/'],
	['and/or|', undefined, '/'],
	['now /sto|', 'sto', '/'],
])('%j looks for %j', (marked, query, trigger) => {
	expect(queryIn(marked, trigger)?.query).toBe(query)
})

test('a mention takes the place of what was typed of it, and keeps its distance from the word before', () => {
	// The space before "runs" stays beside the added one, hence two. The caret is 6 + 1 + 6 + 1 =
	// 14.
	expect(applyMention('a cat @im runs', 6, 9, 'Image1', '@')).toEqual({ text: 'a cat @Image1  runs', caret: 14 })
	expect(applyMention('a cat', 5, 5, 'Image1', '@')).toEqual({ text: 'a cat @Image1 ', caret: 14 })
	expect(applyMention('', 0, 0, 'Image1', '@')).toEqual({ text: '@Image1 ', caret: 8 })
})

test('mentions are found whole, the longest name first, and nothing of the text is lost', () => {
	const images = Array.from({ length: 10 }, (_, index) => ({ name: `Image${index + 1}`, kind: 'image' as const }))
	const references = [...images, { name: 'Video1', kind: 'video' as const }]
	expect(splitMentionSegments('@Image10 by @Image1x, @Nobody @Video1', references)).toEqual([
		{ text: '@Image10', kind: 'image' },
		{ text: ' by ' },
		{ text: '@Image1', kind: 'image' },
		{ text: 'x, @Nobody ' },
		{ text: '@Video1', kind: 'video' },
	])
	expect(splitMentionSegments('', references)).toEqual([])
})
