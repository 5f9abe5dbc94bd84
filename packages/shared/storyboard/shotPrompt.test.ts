/*
 * Runs `shotPrompt` over a table in which each row lays its own fields over one base shot and its
 * own request over default facts and language, then compares the whole prompt text.
 */
import { expect, test } from 'vitest'
import { shotPrompt } from './shotPrompt'
import { blankShot, type ParsedShot } from './shotSchema'

const shot: ParsedShot = { ...blankShot(), desc: 'A man runs', shotType: 'cu', movement: 'pan', lens: '35mm' }
const facts = [{ label: 'Mood', values: ['tense', 'cold'] }]
const tags = { shot: ['low angle'], light: ['dusk'], style: [], motion: ['slow'] }
/**
 * Only slot 1 has a complete picture prompt. A request without a slot means slot 0, finds nothing
 * there and is built from the fields again.
 */
const composed = { genPrompts: { video: ' Whole film ', image: { 1: 'Whole picture' } } }

test.each<[Partial<ParsedShot>, 'image' | 'video', object, string]>([
	[{}, 'image', {}, 'A man runs, CU, 35mm, Mood: tense, cold'],
	[{}, 'video', {}, 'A man runs, CU, 35mm, Pan, Mood: tense, cold'],
	[{ promptTags: tags }, 'video', { facts: [] }, 'A man runs, CU, 35mm, Pan, low angle, dusk, slow'],
	[{ promptTags: tags }, 'image', { facts: [] }, 'A man runs, CU, 35mm, low angle, dusk'],
	[{ promptEn: 'He runs', promptZh: '他跑' }, 'image', { facts: [] }, 'He runs, CU, 35mm'],
	[{ promptEn: 'He runs', promptZh: '他跑' }, 'image', { facts: [], language: 'zh' }, '他跑, CU, 35mm'],
	[{ promptEn: 'He runs' }, 'image', { facts: [], language: 'zh' }, 'A man runs, CU, 35mm'],
	[composed, 'video', {}, 'Whole film'],
	[composed, 'image', { slot: 1 }, 'Whole picture'],
	[composed, 'image', { facts: [] }, 'A man runs, CU, 35mm'],
])('a shot with %j asks for its %s (%j) as "%s"', (more, makes, asked, prompt) => {
	// `asked` is spread last, so a row's `facts: []` removes the Mood detail and its `language`
	// replaces English.
	expect(shotPrompt({ ...shot, ...more }, makes, { language: 'en', facts, ...asked })).toBe(prompt)
})
