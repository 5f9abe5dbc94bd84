import { applyCustomTheme, restoreActiveTheme } from './activeTheme'
import { applyDarkClass, loadThemePrefs, resolveThemeMode } from './storedPrefs'

/** Shows the stored theme before anything is drawn. */
export function startTheme(): void {
	const theme = restoreActiveTheme()
	if (theme) applyCustomTheme(theme)
	applyDarkClass(resolveThemeMode(loadThemePrefs().mode))
}
