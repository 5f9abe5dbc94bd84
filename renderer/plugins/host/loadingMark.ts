const KEY = 'vellora:loading-plugin'

/** A page that is left goes on for a moment, and another plugin may start in it. */
let isLeft = false

/** Names the plugin whose code is starting. It outlives a page that this code has blocked and that was therefore ended. */
export const loadingMark = {
	set(pluginId: string): void {
		if (!isLeft) sessionStorage.setItem(KEY, pluginId)
	},
	clear: (): void => sessionStorage.removeItem(KEY),
	/** Who blocked the page before this one. */
	take(): string | undefined {
		const pluginId = sessionStorage.getItem(KEY)
		loadingMark.clear()
		return pluginId ?? undefined
	},
}

/** A page that is left in good order was blocked by nobody. */
addEventListener('pagehide', () => {
	isLeft = true
	loadingMark.clear()
})
