import { readFile, rm } from 'node:fs/promises'
import { runningPluginFile } from '../../core/paths'
import { getPluginManifest, isPluginFolderId } from './manifest'
import { disablePlugin } from './pluginChanges'

let blocker: string | undefined

/** Disables the plugin whose code was still running when the app ended last, so that it can't block this run too. */
export async function disableAppBlocker(): Promise<void> {
	const id = await readFile(runningPluginFile, 'utf8').catch(() => '')
	if (isPluginFolderId(id)) {
		await disablePlugin(id)
		blocker = (await getPluginManifest(id))?.name ?? id
	}
	await rm(runningPluginFile, { force: true })
}

/** The name of the plugin that `disableAppBlocker` has disabled. */
export const appBlocker = (): string | undefined => blocker
