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
 * Other plugins may be enabled, or have new files. Pages read the list again when they hear of it, so this comes first.
 * Whatever fails here, the plugins go on.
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

/** Also for an unchanged choice: its theme may have other colours now. */
async function reconcileThemePrefs(prefs: ThemePrefs): Promise<void> {
	await giveThemeToWindows(prefs)
	applyThemeToWindows()
}
