import {
	type Appearance,
	BUILTIN_DARK,
	BUILTIN_LIGHT,
	DEFAULT_THEME_PREFS,
	isThemePrefs,
	type ThemePrefs,
	type ThemeRecord,
} from '#shared'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { themePrefsFile } from '../../core/paths'

export async function readThemePrefs(): Promise<ThemePrefs> {
	const stored = await readJsonValue(themePrefsFile)
	return isThemePrefs(stored) ? stored : { ...DEFAULT_THEME_PREFS }
}

export const writeThemePrefs = (prefs: ThemePrefs): Promise<void> => writeJsonFile(themePrefsFile, prefs)

export const findTheme = (themes: ThemeRecord[], id: string, appearance: Appearance): ThemeRecord | undefined =>
	themes.find((theme) => theme.id === id && theme.appearance === appearance)

/** A pick that is gone, or that has the other appearance, becomes the built-in theme. */
export const sanitizeThemePrefs = ({ mode, lightTheme, darkTheme }: ThemePrefs, themes: ThemeRecord[]): ThemePrefs => ({
	mode,
	lightTheme: findTheme(themes, lightTheme, 'light')?.id ?? BUILTIN_LIGHT,
	darkTheme: findTheme(themes, darkTheme, 'dark')?.id ?? BUILTIN_DARK,
})
