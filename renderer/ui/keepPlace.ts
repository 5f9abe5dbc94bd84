/** Remembers where the keyboard is. What it answers leads back there, or to the next row once this one was deleted. */
export function keepPlace(): () => void {
	const before = document.activeElement
	const row = before?.closest('[data-entry-id]')
	const names = row ? [...document.querySelectorAll<HTMLElement>('[data-entry-id] [data-name-button]')] : []
	const own = names.findIndex((name) => row?.contains(name))
	const heirs = own < 0 ? [] : [...names.slice(own), ...names.slice(0, own).reverse()]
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
