const KEY = 'vellora:loading-plugins'

const starting = new Set<string>()
/** Scripts run on for a moment after `pagehide`. Plugins that start then must not be stored as suspects. */
let isLeft = false

const keep = () => {
	if (!isLeft) sessionStorage.setItem(KEY, JSON.stringify([...starting]))
}

/**
 * Stores which plugins are starting. If one of them blocks the page and the page is ended, the next page can tell which
 * plugins may have done it.
 */
export const loadingMark = {
	set(pluginId: string): void {
		starting.add(pluginId)
		keep()
	},
	clear(pluginId: string): void {
		starting.delete(pluginId)
		keep()
	},
	/** Returns the plugins that may have blocked the page before this one, and forgets them. */
	take(): string[] {
		const suspects = JSON.parse(sessionStorage.getItem(KEY) ?? '[]')
		sessionStorage.removeItem(KEY)
		return suspects
	},
}

/** A blocked page never gets `pagehide`, so no plugin is a suspect here. */
addEventListener('pagehide', () => {
	isLeft = true
	sessionStorage.removeItem(KEY)
})
