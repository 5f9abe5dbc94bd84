import {
	type Appearance,
	BUILTIN_DARK,
	BUILTIN_LIGHT,
	DEFAULT_THEME_PREFS,
	isThemePrefs,
	type ThemePrefs,
	type ThemeRecord,
} from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, replaceJsonFile } from '../../core/jsonFile'
import { themePrefsFile } from '../../core/paths'
import { listThemes } from './themeList'

export async function readThemePrefs(): Promise<ThemePrefs> {
	const stored = await readJsonValue(themePrefsFile)
	return isThemePrefs(stored) ? stored : { ...DEFAULT_THEME_PREFS }
}

export const findTheme = (themes: ThemeRecord[], id: string, appearance: Appearance): ThemeRecord | undefined =>
	themes.find((theme) => theme.id === id && theme.appearance === appearance)

/** Replaces a chosen theme by the built-in one if it no longer exists or has the other appearance. */
const sanitizeThemePrefs = ({ mode, lightTheme, darkTheme }: ThemePrefs, themes: ThemeRecord[]): ThemePrefs => ({
	mode,
	lightTheme: findTheme(themes, lightTheme, 'light')?.id ?? BUILTIN_LIGHT,
	darkTheme: findTheme(themes, darkTheme, 'dark')?.id ?? BUILTIN_DARK,
})

/** Stores the themes that the user has chosen. Themes that don't exist are replaced by built-in ones. */
export const storeThemePrefs = (wanted: ThemePrefs): Promise<ThemePrefs> =>
	queueFileTask(themePrefsFile, async () => {
		const prefs = sanitizeThemePrefs(wanted, await listThemes())
		await replaceJsonFile(themePrefsFile, prefs)
		return prefs
	})

/** Mends the stored choice when its themes are gone. */
export const revalidateThemePrefs = (): Promise<{ prefs: ThemePrefs; changed: boolean }> =>
	queueFileTask(themePrefsFile, async () => {
		const stored = await readThemePrefs()
		const prefs = sanitizeThemePrefs(stored, await listThemes())
		const changed = JSON.stringify(prefs) !== JSON.stringify(stored)
		if (changed) await replaceJsonFile(themePrefsFile, prefs)
		return { prefs, changed }
	})
