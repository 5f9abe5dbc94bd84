/*
 * Checks that withoutChange takes back one change and keeps what came after it, for plain text,
 * lists, records and lists of records.
 */
import { expect, test } from 'vitest'
import { withoutChange } from './withoutChange'

// Each row holds a title, the value now, the value after the change, the value before it and the
// expected result. In the second row the change deleted '1', so '1' returns at the front while
// 'late' stays.
test.each([
	['a text that was written anew', 'new', 'b', 'a', 'new'],
	['a deleted picture, and one that came meanwhile', ['2', 'late'], ['2'], ['1', '2'], ['1', '2', 'late']],
	['an added picture, and one that was deleted meanwhile', ['2'], ['1', '2', 'added'], ['1', '2'], ['2']],
	['a deleted note, and one that was changed', { b: 'new' }, { b: '2' }, { a: '1', b: '2' }, { a: '1', b: 'new' }],
	['pictures of one slot', { a: [], b: ['late'] }, { a: [] }, { a: ['1'] }, { a: ['1'], b: ['late'] }],
	[
		'lines of a dialogue, one of them written since',
		[{ character: 'Ann', text: 'Hi!' }],
		[{ character: 'Ann', text: 'Hi' }],
		[{ character: 'Ben', text: 'Yes' }],
		[
			{ character: 'Ben', text: 'Yes' },
			{ character: 'Ann', text: 'Hi!' },
		],
	],
	[
		'a shot that was added, and written since',
		[{ number: 1, desc: 'x' }],
		[{ number: 1 }],
		[],
		[{ number: 1, desc: 'x' }],
	],
])('what has changed since stays: %s', (_, now, from, to, expected) => {
	expect(withoutChange(now, from, to)).toEqual(expected)
})
