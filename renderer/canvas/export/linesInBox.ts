import { textWidth } from '../textWidth'

const PADDING = 16
const LINE_HEIGHT = 1.5
/** The parts between which a line can break: whole words, or single characters in Chinese. */
const PARTS = /[^\s\u2E80-\uFFFF]+\s*|./gsu
/** The Markdown signs for headings, quotes, bold text and code, which are left out. */
const MARKS = /^ *(#{1,6}|>) +|\*\*|__|`/gm

/** The lines of a text that find room in a box, each with the place where it stands. */
export function linesInBox(text: string, fontSize: number, box: { width: number; height: number }) {
	const room = (box.width - 2 * PADDING) / fontSize
	const lines = text.replace(MARKS, '').trim().split('\n').flatMap(wrapped(room))
	const most = Math.max(1, Math.floor((box.height - 2 * PADDING) / (fontSize * LINE_HEIGHT)))
	const shown = lines.length > most ? [...lines.slice(0, most - 1), `${lines[most - 1]}…`] : lines
	return shown.map((line, index) => ({ line, x: PADDING, y: PADDING + fontSize * (1 + index * LINE_HEIGHT) }))
}

/** The room is in multiples of the font size. */
const wrapped =
	(room: number) =>
	(paragraph: string): string[] => {
		const lines = ['']
		for (const part of paragraph.match(PARTS) ?? []) {
			const line = lines.at(-1)!
			if (line === '' || textWidth(line + part.trimEnd()) <= room) lines[lines.length - 1] += part
			else lines.push(part)
		}
		return lines
	}
