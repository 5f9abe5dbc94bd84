const MOVES = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end']
/** With Ctrl or Cmd, these keys edit text, so the browser may handle them. Others would open tabs, print or zoom. */
const EDITING_KEYS = new Set([...'abcivxyz', ...MOVES, 'backspace', 'delete', 'insert', 'enter'])
/** The keys that the browser may handle with Ctrl or Cmd and Shift. "i" opens the developer tools. */
const SHIFTED_KEYS = new Set([...'ivz', ...MOVES])
/** With Cmd, these keys hide, minimise, close or switch windows on a Mac, so the system gets them. */
const SYSTEM_KEYS = new Set([...'hmw`'])
const DEAD_FUNCTION_KEYS = new Set([
	'F1',
	'F3',
	'F5',
	'F6',
	'F7',
	'F10',
	'BrowserBack',
	'BrowserForward',
	'BrowserRefresh',
])

export function preventBrowserActions(accelerators: Record<string, string>, ask: (role: string) => void): void {
	const afterThePage = (event: KeyboardEvent) => {
		const withControl = event.ctrlKey || event.metaKey
		const key = event.key.toLowerCase()
		const role = withControl && !event.altKey && !event.shiftKey ? accelerators[`Ctrl+${key.toUpperCase()}`] : undefined
		if (role && !event.defaultPrevented) ask(role)
		const isMac = /mac/i.test(navigator.platform)
		const leavesPage =
			!isMac && event.altKey && (event.key === 'ArrowLeft' || event.key === 'ArrowRight' || event.key === 'Home')
		const edits = (event.shiftKey ? SHIFTED_KEYS : EDITING_KEYS).has(key)
		// Some keyboards type "@" or "€" with Ctrl and Alt. On a Mac, Ctrl and Cmd together switch to full screen.
		const isSystems = event.altKey || (event.metaKey && (event.ctrlKey || SYSTEM_KEYS.has(key)))
		// On a Mac, the browser's own shortcuts have Cmd. Ctrl and Option move the caret there.
		const isShortcut = isMac ? event.metaKey : withControl
		const isBrowsers = DEAD_FUNCTION_KEYS.has(event.key) || (isShortcut && !edits && !isSystems)
		if (role || leavesPage || isBrowsers) event.preventDefault()
	}
	// `afterThePage` is added anew for each key press, so that it runs after the page's own listeners.
	const options = { once: true }
	addEventListener('keydown', () => addEventListener('keydown', afterThePage, options), { capture: true })
	addEventListener(
		'wheel',
		(event) => {
			if (event.ctrlKey) event.preventDefault()
		},
		{ passive: false },
	)
	for (const type of ['dragenter', 'dragover', 'drop'] as const) {
		addEventListener(type, (event) => {
			if (event.defaultPrevented || !event.dataTransfer || !leavesApp(event)) return
			event.preventDefault()
			event.dataTransfer.dropEffect = 'none'
		})
	}
}

/** Whether the browser itself would react to the drop, by showing a file in place of the page or opening a link. */
function leavesApp({ target, dataTransfer }: DragEvent): boolean {
	const types = dataTransfer?.types ?? []
	const isOverText = target instanceof Element && target.closest('input, textarea, [contenteditable]') !== null
	return types.includes('Files') || (types.includes('text/uri-list') && !isOverText)
}
