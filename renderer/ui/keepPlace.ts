/** In each row, the button that gets the focus when another row was deleted. An extra Enter does no harm there. */
const ROW_NAMES = '[data-entry-id] [data-name-button]'

/** Remembers the focused element. The returned function focuses it again, or a row near it if its row was deleted. */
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

/** The `ref` of a row that can be deleted. If the row had the focus, a row near it gets the focus. */
export const passFocusOn = (row: HTMLElement | null) => () => {
	if (row?.contains(document.activeElement)) requestAnimationFrame(keepPlace())
}
