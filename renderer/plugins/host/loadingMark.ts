const KEY = 'vellora:loading-plugins'

const starting = new Set<string>()
/** A page that is left goes on for a moment, and other plugins may start in it. */
let isLeft = false

const keep = () => {
	if (!isLeft) sessionStorage.setItem(KEY, JSON.stringify([...starting]))
}

/** Names the plugins whose code is starting. It outlives a page that one of them has blocked and that was therefore ended. */
export const loadingMark = {
	set(pluginId: string): void {
		starting.add(pluginId)
		keep()
	},
	clear(pluginId: string): void {
		starting.delete(pluginId)
		keep()
	},
	/** Who may have blocked the page before this one. */
	take(): string[] {
		const suspects = JSON.parse(sessionStorage.getItem(KEY) ?? '[]')
		sessionStorage.removeItem(KEY)
		return suspects
	},
}

/** A page that is left in good order was blocked by nobody. */
addEventListener('pagehide', () => {
	isLeft = true
	sessionStorage.removeItem(KEY)
})
