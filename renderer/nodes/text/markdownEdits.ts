/** A text and what is selected in it; a caret is a selection that ends where it starts. */
export interface SelectedText {
	text: string
	start: number
	end: number
}
export type MarkdownEdit = (before: SelectedText) => SelectedText

/** The range of all lines that are selected, even if only in part. */
export function lineRangeOf({ text, start, end }: SelectedText): [start: number, end: number] {
	const lineEnd = text.indexOf('\n', end)
	return [text.slice(0, start).lastIndexOf('\n') + 1, lineEnd < 0 ? text.length : lineEnd]
}

/** Changes whole lines, and leaves them selected. */
const editLines =
	(change: (lines: string[]) => string[]): MarkdownEdit =>
	(before) => {
		const [start, end] = lineRangeOf(before)
		const lines = change(before.text.slice(start, end).split('\n')).join('\n')
		return { text: before.text.slice(0, start) + lines + before.text.slice(end), start, end: start + lines.length }
	}

const withoutHeading = (line: string): string => line.replace(/^#{1,6}\s+/, '')

export const toggleHeading = (level: 1 | 2 | 3): MarkdownEdit => {
	const mark = `${'#'.repeat(level)} `
	return editLines((lines) => lines.map((line) => (line.startsWith(mark) ? '' : mark) + withoutHeading(line)))
}

export const stripHeadings = editLines((lines) => lines.map(withoutHeading))

export const toggleLinePrefix = (prefix: string): MarkdownEdit =>
	editLines((lines) =>
		lines.every((line) => line.startsWith(prefix))
			? lines.map((line) => line.slice(prefix.length))
			: lines.map((line) => prefix + line),
	)

export const numberLines = editLines((lines) =>
	lines.map((line, index) => `${index + 1}. ${line.replace(/^\d+\.\s+/, '')}`),
)

export const wrapMarkdownSelection =
	(marker: string): MarkdownEdit =>
	({ text, start, end }) => {
		const wrapped = marker + text.slice(start, end) + marker
		const after = text.slice(0, start) + wrapped + text.slice(end)
		const caret = start + marker.length
		return start === end
			? { text: after, start: caret, end: caret }
			: { text: after, start, end: start + wrapped.length }
	}

const ADDRESS = 'url'
const DIVIDER = '---'

/** Inserts a link or picture. The placeholder for its address is selected, so that the user can type over it. */
const insertReference =
	(mark: string, fallbackLabel: string): MarkdownEdit =>
	({ text, start, end }) => {
		const opening = `${mark}[${text.slice(start, end) || fallbackLabel}](`
		const address = start + opening.length
		return {
			text: `${text.slice(0, start)}${opening}${ADDRESS})${text.slice(end)}`,
			start: address,
			end: address + ADDRESS.length,
		}
	}

export const insertLink = insertReference('', 'Link')
export const insertImage = insertReference('!', 'alt')

export const insertDivider: MarkdownEdit = (before) => {
	const [, end] = lineRangeOf(before)
	const above = before.text.slice(0, end)
	// A blank line separates the dashes from a text above them. Otherwise they would turn that text into a heading.
	const gap = before.text === '' ? '' : /\S[^\n]*$/.test(above) ? '\n\n' : '\n'
	const caret = above.length + gap.length + DIVIDER.length
	return { text: above + gap + DIVIDER + before.text.slice(end), start: caret, end: caret }
}
