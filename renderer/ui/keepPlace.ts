/** What the keyboard goes to in a row that can be deleted: nothing happens there by an Enter too many. */
const ROW_NAMES = '[data-entry-id] [data-name-button]'

/** Remembers where the keyboard is. What it answers leads back there, or to the next row once this one was deleted. */
export function keepPlace(): () => void {
	const before = document.activeElement
	const row = before?.closest('[data-entry-id]')
	const isFurther = (name: Element) =>
		row?.contains(name) || Boolean(row && row.compareDocumentPosition(name) & Node.DOCUMENT_POSITION_FOLLOWING)
	const names = row ? [...document.querySelectorAll<HTMLElement>(ROW_NAMES)] : []
	const heirs = [...names.filter(isFurther), ...names.filter((name) => !isFurther(name)).reverse()]
	return () => {
		if (document.activeElement !== document.body) return
		const heir = [before, ...heirs].find((element) => element?.isConnected)
		if (heir instanceof HTMLElement) heir.focus()
	}
}

/** The `ref` of a row that can be deleted: the keyboard doesn't go with it. */
export const passFocusOn = (row: HTMLElement | null) => () => {
	if (row?.contains(document.activeElement)) requestAnimationFrame(keepPlace())
}
