const STARTING_KEY = 'vellora:loading-plugins'
const RUNNING_KEY = 'vellora:running-plugin'

const starting = new Set<string>()
/** Set by `pagehide`. Scripts run on for a moment after that, but plugins that start then are no longer stored. */
let isLeft = false

const keep = () => {
	if (!isLeft) sessionStorage.setItem(STARTING_KEY, JSON.stringify([...starting]))
}

function forget(): void {
	sessionStorage.removeItem(STARTING_KEY)
	sessionStorage.removeItem(RUNNING_KEY)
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
	/**
	 * Runs code of a plugin, and stores meanwhile that it runs. If it blocks the page and the page is ended, the next page
	 * knows for certain which plugin has done it.
	 */
	during<Result>(pluginId: string, run: () => Result): Result {
		if (!isLeft) sessionStorage.setItem(RUNNING_KEY, pluginId)
		try {
			return run()
		} finally {
			sessionStorage.removeItem(RUNNING_KEY)
		}
	},
	/** Returns the plugins that may have blocked the page before this one, and forgets them. */
	take(): string[] {
		const suspects = JSON.parse(sessionStorage.getItem(STARTING_KEY) ?? '[]')
		sessionStorage.removeItem(STARTING_KEY)
		return suspects
	},
	/** Returns the plugin whose code was running when the page before this one was ended, and forgets it. */
	takeRunning(): string | undefined {
		const id = sessionStorage.getItem(RUNNING_KEY) ?? undefined
		sessionStorage.removeItem(RUNNING_KEY)
		return id
	},
}

/** A page gets no `pagehide` while a plugin blocks it, so when this event comes, no plugin is to blame. */
addEventListener('pagehide', () => {
	isLeft = true
	forget()
})
