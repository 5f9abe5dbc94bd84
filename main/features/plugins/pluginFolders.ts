import { existsSync } from 'node:fs'
import { cp, mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { pluginsDir } from '../../core/paths'
import { renameWhenFree } from '../../core/renameWhenFree'
import { pluginDirFor, TEMPORARY_FOLDER } from './manifest'

/**
 * Installs a copy of the folder `source` as the plugin. If that fails, the plugin's former version stays. `beforeSwap`
 * runs when the copy is complete, before it replaces the former version.
 */
export async function placePluginFolder(id: string, source: string, beforeSwap = async () => {}): Promise<void> {
	const folder = pluginDirFor(id)
	const copy = join(pluginsDir, `.${id}.new-${process.pid}`)
	const former = join(pluginsDir, `.${id}.old-${process.pid}`)
	await mkdir(pluginsDir, { recursive: true, mode: 0o700 })
	try {
		await rm(copy, { recursive: true, force: true })
		// `verbatimSymlinks` keeps relative links as they are. Without it, links inside the copy would lead to `source`.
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
	if (isUpdate) await renameWhenFree(folder, former)
	try {
		await renameWhenFree(copy, folder)
	} catch (error) {
		if (isUpdate) await renameWhenFree(former, folder)
		throw error
	}
}

/**
 * Cleans up after a process that was killed while it installed a plugin. A former version whose successor is missing is
 * put back. All other temporary folders are deleted.
 */
export async function mendPluginFolders(): Promise<void> {
	for (const name of await readdir(pluginsDir).catch(() => [])) {
		const [, id, kind] = TEMPORARY_FOLDER.exec(name) ?? []
		if (!id) continue
		const left = join(pluginsDir, name)
		const folder = join(pluginsDir, id)
		if (kind === 'old' && !existsSync(folder)) await renameWhenFree(left, folder)
		// The app's start doesn't wait until all files are deleted. If the deletion fails, the next start repeats it.
		else rm(left, { recursive: true, force: true }).catch(() => {})
	}
}
