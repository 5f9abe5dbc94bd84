import { readdir, readFile } from 'node:fs/promises'
import { join, relative, resolve, sep } from 'node:path'
import * as z from 'zod'
import { type DiscoveredPlugin, isValidPluginId, type PluginManifest } from '#shared'
import { IpcError } from '../../core/errors'
import { pluginsDir } from '../../core/paths'

/** Longer texts in a manifest are cut, because a text of a megabyte could block the windows that show it. */
const MAX_CHARACTERS = 500
const MAX_ENTRIES = 1000
const shorten = (text: string): string => text.slice(0, MAX_CHARACTERS)

const text = z.string().min(1).transform(shorten)
/** Values of another type are left out, because the code that shows a plugin relies on the types. */
const optionalText = z.string().transform(shorten).optional().catch(undefined)
const texts = z.array(z.unknown()).transform((list) =>
	list
		.filter((entry): entry is string => typeof entry === 'string' && entry !== '')
		.slice(0, MAX_ENTRIES)
		.map(shorten),
)
const optionalTexts = texts.optional().catch(undefined)

const manifestSchema = z
	.object({
		id: text,
		name: text,
		version: text,
		author: optionalText,
		description: optionalText,
		minAppVersion: optionalText,
		main: text.optional().catch(undefined),
		nodeEntry: optionalText,
		theme: z
			.object({ files: texts.refine((files) => files.length > 0) })
			.optional()
			.catch(undefined),
		integrity: optionalText,
		dependencies: z
			.record(z.string(), z.coerce.string())
			.transform((versions) => {
				const entries = Object.entries(versions).slice(0, MAX_ENTRIES)
				return Object.fromEntries(entries.map((entry) => entry.map(shorten)))
			})
			.optional()
			.catch(undefined),
		trust: optionalText,
		permissions: optionalTexts,
		categories: optionalTexts,
	})
	.refine(({ main, theme }) => main || theme, 'neither main nor theme.files')

/** Returns `null` if the manifest isn't valid, for example because it names neither `main` nor a theme. */
export const parsePluginManifest = (value: unknown): PluginManifest | null =>
	manifestSchema.safeParse(value).data ?? null

/** What the folder's `manifest.json` says. */
export const readPluginManifest = async (folder: string): Promise<PluginManifest | null> =>
	parsePluginManifest(await readManifestFile(folder))

const readManifestFile = (folder: string): Promise<unknown> => parseManifestFile(folder).catch(() => null)

const parseManifestFile = async (folder: string): Promise<unknown> =>
	JSON.parse(await readFile(join(folder, 'manifest.json'), 'utf8'))

/** Describes what is wrong with the folder's `manifest.json`, for the author of the plugin. */
export async function manifestFaultIn(folder: string): Promise<string | undefined> {
	try {
		const { data, error } = manifestSchema.safeParse(await parseManifestFile(folder))
		if (error) return error.issues.map(({ path, message }) => [...path, message].join(': ')).join('; ')
		return isPluginFolderId(data.id) ? undefined : `id: ${JSON.stringify(data.id)}, use letters, digits, "-" and "_"`
	} catch (error) {
		return error instanceof SyntaxError ? error.message : undefined
	}
}

/** Matches the names of the temporary folders that exist while a plugin is being installed. */
export const TEMPORARY_FOLDER = /^\.(.+)\.(new|old)-\d+$/

/**
 * The folder of a plugin. Throws for an id that would lead elsewhere, because an id may come from an untrusted source.
 * Check every id with this function before it becomes part of a path.
 */
export function pluginDirFor(id: string): string {
	const folder = resolve(pluginsDir, id)
	const name = relative(pluginsDir, folder)
	if (!isValidPluginId(id) || name === '' || name.startsWith('..') || name.includes(sep) || TEMPORARY_FOLDER.test(id))
		throw new IpcError('PATH_NOT_ALLOWED', `Invalid plugin id: ${JSON.stringify(id)}`, { id })
	return folder
}

/** May this id name the folder of a plugin? */
export function isPluginFolderId(id: string): boolean {
	try {
		return pluginDirFor(id) !== ''
	} catch {
		return false
	}
}

/** The manifest of an installed plugin, enabled or not. */
export const getPluginManifest = async (id: string): Promise<PluginManifest | null> =>
	isPluginFolderId(id) ? await readPluginManifest(pluginDirFor(id)) : null

const discovered = z.object({
	id: text,
	name: text,
	version: text,
	icon: optionalText,
	description: optionalText,
})

/** Lists the plugins in the plugins folder, also those without any code or theme. */
export async function discoverExternalPlugins(): Promise<DiscoveredPlugin[]> {
	const names = await readdir(pluginsDir).catch(() => [])
	const folders = names.filter((name) => !TEMPORARY_FOLDER.test(name)).map((name) => join(pluginsDir, name))
	const manifests = await Promise.all(folders.map(readManifestFile))
	return manifests.flatMap((manifest) => {
		const { data } = discovered.safeParse(manifest)
		return data ? [{ ...data, builtin: false as const }] : []
	})
}
