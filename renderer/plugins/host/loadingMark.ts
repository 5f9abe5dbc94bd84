const KEY = 'vellora:loading-plugin'

/**
 * Names the plugin whose code is starting. It outlives a page that this code has blocked and that was therefore ended; one
 * that leaves in good order takes it along.
 */
export const loadingMark = {
	set: (pluginId: string): void => sessionStorage.setItem(KEY, pluginId),
	clear: (): void => sessionStorage.removeItem(KEY),
	/** Who blocked the page before this one. */
	take(): string | undefined {
		const pluginId = sessionStorage.getItem(KEY)
		loadingMark.clear()
		return pluginId ?? undefined
	},
}
