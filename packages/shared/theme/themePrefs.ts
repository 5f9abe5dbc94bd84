/** The two themes that always exist. */
export const BUILTIN_LIGHT = 'builtin-light'
export const BUILTIN_DARK = 'builtin-dark'

export type Appearance = 'light' | 'dark'
export type ThemeMode = Appearance | 'auto'

export interface ThemePrefs {
	/** `auto` follows the system. */
	mode: ThemeMode
	/** The theme of each appearance. */
	lightTheme: string
	darkTheme: string
}

export const DEFAULT_THEME_PREFS: ThemePrefs = { mode: 'auto', lightTheme: BUILTIN_LIGHT, darkTheme: BUILTIN_DARK }

/** The background of a window, unless its theme names another one. */
export const BUILTIN_BACKGROUND: Record<Appearance, string> = { light: '#f7f7f8', dark: '#1c1c20' }

export const isThemeMode = (value: unknown): value is ThemeMode =>
	value === 'auto' || value === 'light' || value === 'dark'

export function isThemePrefs(value: unknown): value is ThemePrefs {
	if (typeof value !== 'object' || value === null) return false
	const { mode, lightTheme, darkTheme } = value as Partial<Record<keyof ThemePrefs, unknown>>
	return isThemeMode(mode) && [lightTheme, darkTheme].every((id) => typeof id === 'string' && id !== '')
}
