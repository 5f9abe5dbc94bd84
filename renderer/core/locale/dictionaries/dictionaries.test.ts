/*
 * Checks the merged `texts` table for slips the types can't catch: gaps that differ between the
 * two languages, and blank texts. The texts for reasons are exported apart from `texts`, so these
 * tests don't reach them.
 */
import { expect, test } from 'vitest'
import { texts } from '.'

/**
 * `match` gives null for a text without gaps, and a Set made from null is empty, so such a text
 * yields []. The Set drops repeats and the sorting drops word order: "{name} has {count}" and
 * "{count} in {name}" both yield ["{count}", "{name}"].
 */
const placeholders = (text: string) => [...new Set(text.match(/\{\w+\}/g))].sort()

test('both languages wait for the same values', () => {
	// Two arrays are never equal by `!==`, so both lists are joined into strings such as
	// "{count},{name}" first.
	const unequal = Object.entries(texts).filter(
		([, [chinese, english]]) => String(placeholders(chinese)) !== String(placeholders(english)),
	)
	// Comparing the entries with an empty list, not just their number, makes a failure show the
	// key and both texts.
	expect(unequal).toEqual([])
})

test('no text is empty but where a language needs no word', () => {
	// Trimming makes a text of spaces count as blank, and `some` reports a key if either language
	// is blank.
	const empty = Object.entries(texts).filter(([, text]) => text.some((words) => words.trim() === ''))
	// The list must match exactly, so the test also fails once this one key has words in both
	// languages. Any further exception has to be added here in the order in which `texts` holds
	// its keys.
	expect(empty.map(([key]) => key)).toEqual(['node.overlay.image.preset.countUnit'])
})
