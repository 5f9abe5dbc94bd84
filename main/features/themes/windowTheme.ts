/*
 * Works out from the stored choice what windows need to know of a theme: its id, background and
 * vibrancy. Both appearances are always handed over together with the mode, so `auto` has a slot
 * ready for either.
 */
import { type Appearance, BUILTIN_BACKGROUND, BUILTIN_DARK, BUILTIN_LIGHT, type ThemePrefs } from '#shared'
import { setWindowThemeSlots, type ThemeWindowSlot, type WindowThemeSlots } from '../../core/windowManager'
import { listThemes } from './themeList'
import { findTheme, readThemePrefs } from './themePrefsStore'

export async function resolveThemeWindowSlots(prefs: ThemePrefs): Promise<WindowThemeSlots['slots']> {
	const themes = await listThemes()
	const slot = (appearance: Appearance, id: string, builtinId: string): ThemeWindowSlot => {
		// Finds nothing if the theme is gone or has the other appearance. The slot then gets the
		// built-in id, background and default vibrancy, so it is always complete.
		const theme = findTheme(themes, id, appearance)
		return {
			themeId: theme?.id ?? builtinId,
			background: theme?.colors.background ?? BUILTIN_BACKGROUND[appearance],
			vibrancy: theme?.vibrancy ?? 'default',
		}
	}
	return { light: slot('light', prefs.lightTheme, BUILTIN_LIGHT), dark: slot('dark', prefs.darkTheme, BUILTIN_DARK) }
}

export async function giveThemeToWindows(prefs: ThemePrefs): Promise<void> {
	setWindowThemeSlots({ mode: prefs.mode, slots: await resolveThemeWindowSlots(prefs) })
}

/** Call this before the first window opens, so that the window opens in the colour of its theme. */
export const restoreWindowTheme = async (): Promise<void> => giveThemeToWindows(await readThemePrefs())
