import { applyThemeToWindows } from '../../core/windowManager'
import { broadcast } from '../../ipc/push'
import { forgetThemeList } from './themeList'
import { revalidateThemePrefs } from './themePrefsStore'
import { giveThemeToWindows } from './windowTheme'

/**
 * Other plugins may be enabled, or have new files. Pages read the list again when they hear of it, so this comes first.
 * Whatever fails here, the plugins go on.
 */
export async function letThemesFollowPlugins(): Promise<void> {
	forgetThemeList()
	try {
		const { prefs, changed } = await revalidateThemePrefs()
		await giveThemeToWindows(prefs)
		if (changed) broadcast('theme:changed', prefs)
		applyThemeToWindows()
	} catch (error) {
		console.error('[themes] the choice of themes was not checked:', error)
	}
}
