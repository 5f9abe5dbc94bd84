const KEY = 'vellora:loading-plugins'

const starting = new Set<string>()
/** Set by `pagehide`. Scripts run on for a moment after that, but plugins that start then are no longer stored. */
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

/** A page gets no `pagehide` while a plugin blocks it, so when this event comes, no plugin is to blame. */
addEventListener('pagehide', () => {
	isLeft = true
	sessionStorage.removeItem(KEY)
})
