/*
 * Guards the finished dictionaries against translation slips that the types let through:
 * placeholders that differ between the languages, and blank texts.
 */
import { expect, test } from 'vitest'
import { dictionaries } from '.'

const chinese = dictionaries['zh-CN']
const english = dictionaries['en-US']

/**
 * Duplicates are dropped and the names sorted, so languages may repeat or reorder them. A text
 * without braces gives an empty list, because `match` returns null and a `Set` accepts that.
 */
const placeholders = (text = '') => [...new Set(text.match(/\{\w+\}/g))].sort()

test('both languages wait for the same values', () => {
	// The lists are compared as strings, since two arrays are never equal by `!==`. Collecting the
	// keys makes a failure name the texts at fault.
	const unequal = Object.keys(chinese).filter(
		(key) => String(placeholders(chinese[key])) !== String(placeholders(english[key])),
	)
	expect(unequal).toEqual([])
})

test('no text is empty but where a language needs no word', () => {
	// Trimming makes a text of spaces count as empty too.
	const empty = (texts: typeof chinese) => Object.keys(texts).filter((key) => texts[key]?.trim() === '')
	expect({ chinese: empty(chinese), english: empty(english) }).toEqual({
		chinese: [],
		english: ['node.overlay.image.preset.countUnit'],
	})
})
