import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pluginsDir } from '../../core/paths'
import { pluginDirFor, TEMPORARY_FOLDER } from './manifest'

/**
 * Puts a copy of the folder in the plugin's place. Whatever fails, the plugin is there whole: the new one or the old one.
 * `beforeSwap` runs when the copy is complete.
 */
export async function placePluginFolder(id: string, source: string, beforeSwap = async () => {}): Promise<void> {
	const folder = pluginDirFor(id)
	const copy = join(pluginsDir, `.${id}.new-${process.pid}`)
	const former = join(pluginsDir, `.${id}.old-${process.pid}`)
	await mkdir(pluginsDir, { recursive: true, mode: 0o700 })
	try {
		await rm(copy, { recursive: true, force: true })
		// Else links inside the plugin would lead to where it came from.
		await cp(source, copy, { recursive: true, verbatimSymlinks: true })
		await beforeSwap()
		await swap(folder, copy, former)
	} finally {
		await rm(copy, { recursive: true, force: true })
	}
	await rm(former, { recursive: true, force: true }).catch((error) => {
		console.warn(`[plugins] the former version of ${id} goes at the next start:`, error)
	})
}

async function swap(folder: string, copy: string, former: string): Promise<void> {
	const isUpdate = existsSync(folder)
	if (isUpdate) await rename(folder, former)
	try {
		await rename(copy, folder)
	} catch (error) {
		if (isUpdate) await rename(former, folder)
		throw error
	}
}

/** Puts back, or removes, what a process that was killed while it placed a plugin has left. */
export async function mendPluginFolders(): Promise<void> {
	for (const name of await readdir(pluginsDir).catch(() => [])) {
		const [, id, kind] = TEMPORARY_FOLDER.exec(name) ?? []
		if (!id) continue
		const left = join(pluginsDir, name)
		const folder = join(pluginsDir, id)
		if (kind === 'old' && !existsSync(folder)) await rename(left, folder)
		// The start doesn't wait for thousands of files to go. What stays goes at the next one.
		else rm(left, { recursive: true, force: true }).catch(() => {})
	}
}
