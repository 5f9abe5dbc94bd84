import { applyCustomTheme, restoreActiveTheme } from './activeTheme'
import { applyDarkClass, loadThemePrefs, resolveThemeMode } from './storedPrefs'

/** Puts the colours of the last run on the page before anything is drawn. */
export function startTheme(): void {
	const theme = restoreActiveTheme()
	if (theme) applyCustomTheme(theme)
	applyDarkClass(resolveThemeMode(loadThemePrefs().mode))
}
