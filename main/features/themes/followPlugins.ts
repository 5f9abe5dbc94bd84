import type { ThemePrefs } from '#shared'
import { applyThemeToWindows } from '../../core/windowManager'
import { broadcast } from '../../ipc/push'
import { onPluginsChanged } from '../plugins/pluginChanges'
import { clearThemeListCache } from './themeList'
import { revalidateThemePrefs } from './themePrefsStore'
import { giveThemeToWindows } from './windowTheme'

/** Call it once, before any plugin changes. */
export const followPlugins = (): void => onPluginsChanged(letThemesFollowPlugins)

/**
 * Updates the themes after plugins have changed. Pages are told of that change only afterwards, because they then read
 * the list of themes again. Errors are only logged, so that they don't stop the change of the plugin.
 */
export async function letThemesFollowPlugins(): Promise<void> {
	clearThemeListCache()
	try {
		const { prefs, changed } = await revalidateThemePrefs()
		await reconcileThemePrefs(prefs)
		if (changed) broadcast('theme:changed', prefs)
	} catch (error) {
		console.error('[themes] the choice of themes was not checked:', error)
	}
}

/**
 * Gives the windows the colours of the chosen themes. Needed even for an unchanged choice, because a theme may have
 * other colours now.
 */
async function reconcileThemePrefs(prefs: ThemePrefs): Promise<void> {
	await giveThemeToWindows(prefs)
	applyThemeToWindows()
}
