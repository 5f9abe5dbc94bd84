/*
 * Goes through the plugin folders and turns a single `theme.file` into a `theme.files` list,
 * leaving other manifests untouched.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { replaceFile, toJsonText } from '../../core/jsonFile'
import { pluginsDir } from '../../core/paths'

/** The manifest of a theme plugin for earlier releases, which allowed only one theme per plugin. */
const legacyManifest = z.looseObject({
	theme: z.looseObject({
		file: z.string().min(1),
		files: z
			.unknown()
			.refine((files) => !Array.isArray(files))
			.optional(),
	}),
})

/** Rewrites the manifests of old theme plugins. */
export async function migrateLegacyThemeManifests(): Promise<void> {
	const migrated: string[] = []
	// A missing plugins folder counts as empty.
	for (const name of await readdir(pluginsDir).catch(() => [])) {
		const path = join(pluginsDir, name, 'manifest.json')
		const manifest = await readFile(path, 'utf8')
			.then((text): unknown => JSON.parse(text))
			.catch(() => null)
		// A manifest whose `files` is already a list doesn't match, so running this again changes
		// nothing.
		const legacy = legacyManifest.safeParse(manifest).data
		if (!legacy || name.includes('..')) continue
		const { file, files: _, ...theme } = legacy.theme
		// Other fields are kept: `{ file: 'a.json' }` becomes `{ files: ['a.json'] }` beside them.
		await replaceFile(path, toJsonText({ ...(manifest as object), theme: { ...theme, files: [file] } }))
		migrated.push(name)
	}
	if (migrated.length > 0) console.log(`[themes] migrated legacy manifests: ${migrated.join(', ')}`)
}
