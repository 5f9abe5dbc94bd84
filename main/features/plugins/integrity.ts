import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { resolve, sep } from 'node:path'
import type { PluginManifest } from '#shared'

/** The files that the hash covers, in this order. */
const integrityFiles = ({ main, nodeEntry, theme }: PluginManifest): string[] =>
	[main, nodeEntry, ...(theme?.files ?? [])].filter((file) => file !== undefined && file !== '') as string[]

/** Throws if one of the files can't be read, or lies outside the plugin's folder. */
export async function pluginIntegrityHash(folder: string, manifest: PluginManifest): Promise<string> {
	const hash = createHash('sha256')
	for (const file of integrityFiles(manifest)) {
		const path = resolve(folder, file)
		if (!path.startsWith(folder + sep)) throw new Error(`${file} lies outside the plugin`)
		hash.update(await readFile(path))
	}
	return hash.digest('hex')
}

/** A plugin that names no hash passes. */
export async function verifyPluginIntegrity(folder: string, manifest: PluginManifest): Promise<boolean> {
	const wanted = manifest.integrity?.trim().replace(/^sha256:/, '')
	if (!wanted) return !manifest.integrity?.trim()
	return /^[\da-f]{64}$/.test(wanted) && wanted === (await pluginIntegrityHash(folder, manifest).catch(() => undefined))
}
