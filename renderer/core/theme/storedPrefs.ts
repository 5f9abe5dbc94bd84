/*
 * Loads and saves the theme preferences and turns them into a light or dark look. Preferences are
 * read from the current key first, with the mode from the older key as a fallback until the first
 * save removes it. The mode `auto` is resolved against the system's setting each time it is asked
 * for.
 */
import {
	type Appearance,
	DEFAULT_THEME_PREFS,
	isThemeMode,
	isThemePrefs,
	type ThemeMode,
	type ThemePrefs,
} from '#shared'
import { parseJson, readStored, writeStored } from '../pageStorage'

export const THEME_PREFS_KEY = 'vellora:theme-prefs'
/** The key under which earlier versions stored only the mode. */
const LEGACY_MODE_KEY = 'vellora:theme-mode'

export function readLegacyThemeMode(): ThemeMode | undefined {
	const mode = readStored(LEGACY_MODE_KEY)
	return isThemeMode(mode) ? mode : undefined
}

/**
 * True for any stored text, even if it cannot be used.
 */
export const hasStoredThemePrefs = (): boolean => readStored(THEME_PREFS_KEY) !== null

export function loadThemePrefs(): ThemePrefs {
	const text = readStored(THEME_PREFS_KEY)
	const stored = parseJson(text)
	if (isThemePrefs(stored)) return stored
	// Text that cannot be parsed gives the plain defaults, without a look at the old key.
	const isDamaged = text !== null && stored === undefined
	return { ...DEFAULT_THEME_PREFS, mode: (!isDamaged && readLegacyThemeMode()) || DEFAULT_THEME_PREFS.mode }
}

export function saveThemePrefs(prefs: ThemePrefs): void {
	writeStored(THEME_PREFS_KEY, JSON.stringify(prefs))
	writeStored(LEGACY_MODE_KEY, undefined)
}

export const lightPreference = (): MediaQueryList | undefined =>
	globalThis.matchMedia?.('(prefers-color-scheme: light)')

export function resolveThemeMode(mode: ThemeMode): Appearance {
	if (mode !== 'auto') return mode
	// Without `matchMedia` there is no preference to read, and the result is dark.
	return lightPreference()?.matches ? 'light' : 'dark'
}

export const applyDarkClass = (resolved: Appearance): void => {
	document.documentElement.classList.toggle('dark', resolved === 'dark')
}
