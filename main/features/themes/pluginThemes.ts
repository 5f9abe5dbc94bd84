/*
 * Turns the theme files of enabled plugins into records for the theme list. All plugins are loaded
 * before any theme is resolved, because a theme may extend one of another plugin, whatever their
 * order. Broken files and missing parents end up as warnings, so one bad plugin doesn't cost the
 * user the themes of the others.
 */
import { basename, extname } from 'node:path'
import { type Appearance, BUILTIN_BACKGROUND, errorText, type PluginManifest, type ThemeRecord } from '#shared'
import { listEnabledPlugins } from '../plugins/enabledPlugins'
import { pluginDirFor } from '../plugins/manifest'
import { type LoadedTheme, loadPluginThemeFiles } from '../plugins/themes/loadPluginThemeFiles'
import type { ThemeFile } from '../plugins/themes/themeFile'
import { resolveThemeExtends } from './resolveThemeExtends'

/**
 * These defaults only fill gaps in the preview and are never added to a theme's `colors`.
 */
const DEFAULT_PRIMARY = '#7B2CFF'
const DEFAULT_FOREGROUND: Record<Appearance, string> = { dark: '#f5f5f7', light: '#18181b' }

/** The themes of the enabled plugins. */
export async function listPluginThemes(): Promise<ThemeRecord[]> {
	const plugins = (await listEnabledPlugins()).filter(({ manifest }) => manifest.theme)
	const loaded = await Promise.all(
		plugins.map(async ({ id, manifest }) => {
			const themes = await loadThemesOf(id, manifest)
			return themes.map((theme) => ({ ...theme, manifest }))
		}),
	)
	const themes = loaded.flat()
	const byId = new Map(themes.map((theme) => [theme.id, theme]))
	return themes.map((theme) => {
		const extended = resolveThemeExtends(theme, byId)
		for (const warning of extended.warnings) console.warn(`[themes] ${warning}`)
		// The label comes from the theme's own file, not from the merged one.
		return recordOf(theme.id, themeLabelFor(theme, theme.manifest), extended.theme)
	})
}

/** Loads the themes of a plugin. If one of its files is broken, none of its themes are listed. */
const loadThemesOf = (id: string, { theme }: PluginManifest): Promise<LoadedTheme[]> =>
	loadPluginThemeFiles(pluginDirFor(id), { id, theme }).catch((error) => {
		console.warn(`[themes] skipping "${id}": ${errorText(error)}`)
		return []
	})

function themeLabelFor({ file, theme }: LoadedTheme, { name, theme: listed }: PluginManifest): string {
	if (theme.label) return theme.label
	// `listed` is there, because plugins without `theme` were filtered out before loading. With
	// several files, `0.json` of `The pair` becomes `The pair · 0`.
	return listed!.files.length === 1 ? name : `${name} · ${basename(file, extname(file))}`
}

function recordOf(id: string, label: string, { appearance, colors, metrics, vibrancy }: ThemeFile): ThemeRecord {
	// Also stands in for a missing card colour, so a theme that sets only `#101014` shows it
	// twice.
	const background = colors.background ?? BUILTIN_BACKGROUND[appearance]
	return {
		id,
		label,
		appearance,
		preview: [
			background,
			colors.card ?? background,
			colors.primary ?? DEFAULT_PRIMARY,
			colors.foreground ?? DEFAULT_FOREGROUND[appearance],
		],
		source: 'plugin',
		colors,
		...(metrics && { metrics }),
		...(vibrancy && { vibrancy }),
	}
}
