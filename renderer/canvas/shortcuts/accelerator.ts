type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

const MODIFIERS = ['Control', 'Alt', 'Shift', 'Meta']

/** What a key press is called in the shortcut table, such as `Ctrl+Shift+G`. Command counts as Ctrl. */
export function keyEventToAccelerator(event: KeyPress): string {
	const parts = [
		(event.ctrlKey || event.metaKey) && 'Ctrl',
		event.altKey && 'Alt',
		// Many keyboards need Shift to type a plus at all.
		event.shiftKey && event.key !== '+' && 'Shift',
		!MODIFIERS.includes(event.key) && keyName(event),
	]
	return parts.filter(Boolean).join('+')
}

function keyName({ key, code, altKey, shiftKey }: KeyPress): string {
	if (code === 'Space' || key === ' ') return 'Space'
	if (key === '+') return '='
	if (['Delete', 'Backspace', '=', '-'].includes(key)) return key
	// Shift turns 1 into !, Option on a Mac changes letters, and Russian keyboards have Cyrillic ones. If a US keyboard
	// has a letter or digit in the same place, the key is named after that.
	const onUsKeyboard = /^(?:Digit|Key)(.)$/.exec(code)?.[1]
	if (onUsKeyboard && (altKey || shiftKey || key > '~') && !/^[a-z0-9]$/i.test(key)) return onUsKeyboard
	return key.toUpperCase()
}

export const isMacOS = (): boolean => /mac/i.test(navigator.platform) || /mac os x/i.test(navigator.userAgent)

const MAC_GLYPHS = new Map([
	['Ctrl', '⌘'],
	['Shift', '⇧'],
	['Alt', '⌥'],
])

/** An accelerator as the user's computer writes it. */
export function formatShortcut(accelerator: string): string {
	if (/[⌘⇧⌥]/.test(accelerator)) return accelerator
	const parts = accelerator.split('+').flatMap((part) => part.trim() || [])
	return isMacOS() ? parts.map((part) => MAC_GLYPHS.get(part) ?? part).join('') : parts.join('+')
}
