// @vitest-environment jsdom
import { afterEach, expect, test } from 'vitest'
import type { TextKey } from './dictionaries'
import { storedLocaleText, type TextParams, translateFor, translateStored } from './translate'

// The tests share one `localStorage`, so a language left behind by one would decide the texts of
// the next.
afterEach(() => localStorage.clear())

// Zero and the empty string are values and fill the gap; `null`, a missing name and missing params
// leave the placeholder standing. The `$&` row makes sure that a value goes in literally: neither
// a replacement pattern nor a placeholder inside it is expanded.
test.each<[TextParams | undefined, string]>([
	[{ count: 3 }, '3 match'],
	[{ count: 0 }, '0 match'],
	[{ count: '' }, ' match'],
	[{ count: '$& {count}' }, '$& {count} match'],
	[{ count: null }, '{count} match'],
	[{}, '{count} match'],
	[undefined, '{count} match'],
])('fills "{count} match" with %o', (params, text) => {
	// Widening the key to `TextKey` makes the params optional and loosely typed. With the literal
	// key, the rows that lack a proper `count` wouldn't compile.
	expect(translateFor<TextKey>('en-US', 'provider.search.matchCount', params)).toBe(text)
})

// Each `(s)` follows the number in the placeholder before it, not the first number of the text: 3
// and 1 give "inputs" but "video". Zero takes the plural.
test.each([
	[1, 1, 'Compose · 1 input (1 video)'],
	[3, 1, 'Compose · 3 inputs (1 video)'],
	[0, 0, 'Compose · 0 inputs (0 videos)'],
])('%d inputs with %d videos are counted as people do', (total, videos, text) => {
	expect(translateFor('en-US', 'composite.inputs', { total, videos })).toBe(text)
})

test('the stored language decides, Chinese until someone picks', () => {
	expect(storedLocaleText('common.close')).toBe('关闭')
	localStorage.setItem('vellora:locale', 'en-US')
	expect(storedLocaleText('common.close')).toBe('Close')
	// `en` is not a supported value, though the document's `lang` uses it, so reading falls back
	// to Chinese.
	localStorage.setItem('vellora:locale', 'en')
	expect(translateStored('common.close')).toBe('关闭')
})

test('a key without a text is empty on screens and shows itself elsewhere', () => {
	// The cast stands for keys put together at run time, which the compiler can't check.
	const unknown = 'common.unheardOf' as TextKey
	expect(translateFor('en-US', unknown)).toBe('')
	expect(translateStored(unknown)).toBe('common.unheardOf')
})
