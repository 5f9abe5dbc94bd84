/*
 * Turns a theme into a plugin folder: it picks a free id, builds the files in a temporary folder,
 * and then places and enables the plugin. An invalid theme throws before anything reaches the
 * plugins folder.
 */
import { existsSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { Failure, type PluginManifest, reason, withDetail } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { toJsonText } from '../../core/jsonFile'
import { pluginsDir } from '../../core/paths'
import { withTempDir } from '../../core/withTempDir'
import { pluginIntegrityHash } from '../plugins/integrity'
import { pluginDirFor } from '../plugins/manifest'
import { enablePlugin } from '../plugins/pluginChanges'
import { placePluginFolder } from '../plugins/pluginFolders'
import { themeLook, validateThemeFile } from '../plugins/themes/themeFile'

const FILE = 'theme.json'

export const themeExport = themeLook.extend({ label: z.string().trim().min(1).max(60) })
type ThemeExport = z.output<typeof themeExport>

/**
 * Creates and enables a plugin with this theme, but doesn't select the theme. Exports run one after another, because
 * each needs a folder name that is still free.
 */
export const exportThemeAsPlugin = (exported: ThemeExport): Promise<{ id: string }> =>
	queueFileTask(pluginsDir, () =>
		withTempDir('theme-export-', async (folder) => {
			const id = uniquePluginFolder(slugifyThemeLabel(exported.label))
			await writeFile(join(folder, FILE), toJsonText(buildThemeFile(exported)))
			const manifest: PluginManifest = { id, name: exported.label, version: '1.0.0', theme: { files: [FILE] } }
			// `theme.json` must already be written, as the hash is taken over the folder. The
			// manifest goes in without `integrity`, since it cannot contain its own hash.
			const integrity = `sha256:${await pluginIntegrityHash(folder, manifest)}`
			await writeFile(join(folder, 'manifest.json'), toJsonText({ ...manifest, integrity }))
			// Placed only when both files are complete, and enabled only once it is in place.
			await placePluginFolder(id, folder)
			await enablePlugin(id)
			return { id }
		}),
	)

function buildThemeFile({ appearance, colors, metrics, vibrancy }: ThemeExport) {
	// `vibrancy` is passed on only when it is `none`; any other value is left out of the file.
	const checked = validateThemeFile({ appearance, colors, metrics, ...(vibrancy === 'none' && { vibrancy }) })
	if (!checked.ok) throw new Failure(withDetail(reason('themeExportRejected'), checked.errors.join('; ')))
	return checked.theme
}

/** "Café Noir" becomes "cafe-noir". */
function slugifyThemeLabel(label: string): string {
	const words = label
		.toLowerCase()
		.normalize('NFKD')
		.split(/[^a-z\d]+/)
	// The cut at 40 characters can end on a hyphen, which is dropped.
	const slug = words.filter(Boolean).join('-').slice(0, 40).replace(/-$/, '')
	// A label without Latin letters or digits, like "夜色", leaves nothing and gets the fixed name.
	return slug || 'custom-theme'
}

function uniquePluginFolder(slug: string): string {
	// Tries `cafe-noir`, then `cafe-noir-2`, `cafe-noir-3` and so on until no such folder exists.
	for (let count = 1; ; count++) {
		const id = count === 1 ? slug : `${slug}-${count}`
		if (!existsSync(pluginDirFor(id))) return id
	}
}
