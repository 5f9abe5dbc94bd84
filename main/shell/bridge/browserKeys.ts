/** Keys of the browser that have no meaning in an app: tabs, windows, printing, finding, reloading, zooming. */
const DEAD_KEYS = new Set([
	'd',
	'e',
	'f',
	'g',
	'h',
	'j',
	'k',
	'l',
	'n',
	'o',
	'p',
	'r',
	's',
	't',
	'u',
	'w',
	'+',
	'-',
	'=',
	'0',
	'tab',
])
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

export function deadenBrowserKeys(accelerators: Record<string, string>, ask: (role: string) => void): void {
	const afterThePage = (event: KeyboardEvent) => {
		const withControl = event.ctrlKey || event.metaKey
		const key = event.key.toLowerCase()
		const role = withControl && !event.altKey && !event.shiftKey ? accelerators[`Ctrl+${key.toUpperCase()}`] : undefined
		if (role && !event.defaultPrevented) ask(role)
		const leavesPage = event.altKey && (event.key === 'ArrowLeft' || event.key === 'ArrowRight' || event.key === 'Home')
		if (role || leavesPage || DEAD_FUNCTION_KEYS.has(event.key) || (withControl && DEAD_KEYS.has(key)))
			event.preventDefault()
	}
	// Added anew for each key, so that it runs after every listener of the page.
	const options = { once: true }
	addEventListener('keydown', () => addEventListener('keydown', afterThePage, options), { capture: true })
	addEventListener(
		'wheel',
		(event) => {
			if (event.ctrlKey) event.preventDefault()
		},
		{ passive: false },
	)
	// A file dropped beside every drop target would otherwise replace the page.
	for (const type of ['dragover', 'drop'] as const) {
		addEventListener(type, (event) => {
			if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return
			event.preventDefault()
			event.dataTransfer.dropEffect = 'none'
		})
	}
}
