import type { SelectedText } from './markdownEdits'

/** Puts another text and selection into a field as typing would, so that the field's own undo takes it back. */
export function replaceText(area: HTMLTextAreaElement, { text, start, end }: SelectedText): void {
	const before = area.value
	area.focus({ preventScroll: true })
	if (text !== before) {
		const shorter = Math.min(before.length, text.length)
		let head = 0
		while (head < shorter && before[head] === text[head]) head++
		let tail = 0
		while (tail < shorter - head && before.at(-1 - tail) === text.at(-1 - tail)) tail++
		area.setSelectionRange(head, before.length - tail)
		const inserted = text.slice(head, text.length - tail)
		// `execCommand` is deprecated, but nothing else adds to a field's undo history.
		document.execCommand(inserted ? 'insertText' : 'delete', false, inserted)
	}
	area.setSelectionRange(start, end)
}
