/*
 * Holds the list of all themes, built once and shared as a promise, so that calls at the same time
 * read the plugins only once. It stays until `clearThemeListCache` is called, which has to happen
 * after plugins change.
 */
import { BUILTIN_DARK, BUILTIN_LIGHT, type ThemeRecord } from '#shared'
import { listPluginThemes } from './pluginThemes'

/**
 * `colors` is empty here, so users of a record need their own fallback, such as
 * `BUILTIN_BACKGROUND`.
 */
const builtinThemes: ThemeRecord[] = [
	{
		id: BUILTIN_LIGHT,
		label: 'Vellora Light',
		appearance: 'light',
		preview: ['oklch(0.976 0.001 286)', 'oklch(1 0 0)', 'oklch(0.544 0.276 290.8)', 'oklch(0.21 0.006 286)'],
		source: 'builtin',
		colors: {},
	},
	{
		id: BUILTIN_DARK,
		label: 'Vellora Dark',
		appearance: 'dark',
		preview: ['oklch(0.165 0.004 285)', 'oklch(0.205 0.005 285)', 'oklch(0.65 0.2 290.8)', 'oklch(0.97 0.002 285)'],
		source: 'builtin',
		colors: {},
	},
]

let themes: Promise<ThemeRecord[]> | undefined

/** The built-in themes, then those of plugins. */
export function listThemes(): Promise<ThemeRecord[]> {
	themes ??= listPluginThemes().then(
		(ofPlugins) => [...builtinThemes, ...ofPlugins],
		(error) => {
			// Otherwise the failed promise would answer all later calls too.
			clearThemeListCache()
			throw error
		},
	)
	return themes
}

/** Makes the next `listThemes` read the plugins again. */
export const clearThemeListCache = (): void => {
	themes = undefined
}
