import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { resolve, sep } from 'node:path'
import { Failure, type PluginManifest, reason, whyOf, withDetail } from '#shared'
import { type ThemeFile, validateThemeFile } from './themeFile'

const MOST_WARNINGS = 20

export interface LoadedTheme {
	id: string
	file: string
	theme: ThemeFile
}

/** Loads all themes of a plugin. Throws if one of them can't be used. */
export async function loadPluginThemeFiles(
	folder: string,
	{ id, theme }: Pick<PluginManifest, 'id' | 'theme'>,
): Promise<LoadedTheme[]> {
	const files = theme?.files ?? []
	return await Promise.all(
		files.map(async (file) => ({
			id: themeIdForFile(id, file, files),
			file,
			theme: await loadThemeFile(folder, id, file),
		})),
	)
}

/**
 * The first theme has the plugin's id. Each other theme gets a stable id from its file's name, which stays within the
 * 64 characters that a theme's id may have.
 */
function themeIdForFile(pluginId: string, file: string, files: string[]): string {
	if (file === files[0]) return pluginId
	const hash = createHash('sha256').update(`${pluginId}/${file}`).digest('hex')
	return `${pluginId.slice(0, 55)}:${hash.slice(0, 8)}`
}

async function loadThemeFile(folder: string, id: string, file: string): Promise<ThemeFile> {
	const text = await readInside(folder, file).catch((error) => {
		throw new Failure(reason('themeFileUnreadable', { file }), { cause: error })
	})
	const checked = validateThemeFile(parse(text, file))
	if (!checked.ok) throw new Failure(withDetail(reason('themeFileInvalid', { id, file }), checked.errors.join('; ')))
	for (const warning of checked.warnings.slice(0, MOST_WARNINGS)) console.warn(`[themes] ${id}/${file}: ${warning}`)
	return checked.theme
}

async function readInside(folder: string, file: string): Promise<string> {
	const path = resolve(folder, file)
	if (!path.startsWith(folder + sep)) throw new Error(`${file} lies outside the plugin`)
	return await readFile(path, 'utf8')
}

function parse(text: string, file: string): unknown {
	try {
		return JSON.parse(text)
	} catch (error) {
		throw new Failure(withDetail(reason('themeFileNotJson', { file }), whyOf(error)), { cause: error })
	}
}
