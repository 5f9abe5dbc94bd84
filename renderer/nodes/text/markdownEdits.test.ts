/*
 * Checks the Markdown edits, which are functions from a text and selection to a new text and
 * selection. Each table row holds a title, an edit, and the marked text before and after. `edited`
 * turns the marks into offsets, runs the edit and draws the marks back in, so one string
 * comparison covers both text and selection.
 */
import { expect, test } from 'vitest'
import {
	insertDivider,
	insertImage,
	insertLink,
	type MarkdownEdit,
	numberLines,
	stripHeadings,
	toggleHeading,
	toggleLinePrefix,
	wrapMarkdownSelection,
} from './markdownEdits'

/** Applies an edit to a text. `‹` and `›` mark the selection, and `|` marks the caret. */
function edited(edit: MarkdownEdit, marked: string): string {
	const text = marked.replace(/[‹›|]/g, '')
	const start = marked.search(/[‹|]/)
	// The opening mark stood before the closing one and is gone from `text`, hence the minus one:
	// in `a ‹b› c` the marks are at 2 and 4, so the selection runs from 2 to 3.
	const end = marked.includes('›') ? marked.indexOf('›') - 1 : start
	const after = edit({ text, start, end })
	const selected = after.text.slice(after.start, after.end)
	// An empty selection is drawn as a caret, so `**` at `a |b` gives `a **|**b`.
	return `${after.text.slice(0, after.start)}${selected ? `‹${selected}›` : '|'}${after.text.slice(after.end)}`
}

const bold = wrapMarkdownSelection('**')
const quote = toggleLinePrefix('> ')

test.each([
	['another level replaces a heading', toggleHeading(2), 'a\n# b|b\nc', 'a\n‹## bb›\nc'],
	['the same level takes it away', toggleHeading(2), '## b|b', '‹bb›'],
	['an empty first line is a line', toggleHeading(1), '|\nb', '‹# ›\nb'],
	['paragraphs have no marks', stripHeadings, '‹# a\n### b›', '‹a\nb›'],
	['bold at a caret', bold, 'a |b', 'a **|**b'],
	['bold around a selection', bold, 'a ‹b› c', 'a ‹**b**› c'],
	['a quote takes in lines that are half quoted', quote, '‹> a\nb›', '‹> > a\n> b›'],
	['and gives one mark back', quote, '‹> > a\n> b›', '‹> a\nb›'],
	['numbers start anew', numberLines, 'x\n‹3. a\nb›', 'x\n‹1. a\n2. b›'],
	['the address of a link is next to be typed', insertLink, 'a ‹b› c', 'a [b](‹url›) c'],
	['a picture without a selection', insertImage, '|', '![alt](‹url›)'],
	['a divider alone', insertDivider, '|', '---|'],
	['a divider makes no heading of the line above', insertDivider, 'a|b\nc', 'ab\n\n---|\nc'],
	['a divider below an empty line', insertDivider, 'a\n|', 'a\n\n---|'],
])('%s', (_, edit, before, after) => {
	expect(edited(edit, before)).toBe(after)
})
