import { reasonText } from '#shared'
import { pendingChains } from './chains/pendingChains'
import { isCopiedFolder, keepFolderMark } from './copiedFolder'
import { jobEngine } from './jobEngine'
import { jobStore } from './jobStore'

/**
 * Continues the unfinished jobs of earlier runs of the app. In a copy of the data folder, all chains fail, and so do
 * the jobs that no vendor has taken, because an app with the original may order the same, which would cost twice.
 */
export async function recoverJobs(unlocked: Promise<void>): Promise<void> {
	const isCopy = isCopiedFolder(jobStore)
	if (isCopy) console.warn('[jobs] the data folder was copied: nothing that waits there is ordered here')
	await Promise.all([
		isCopy && pendingChains.giveUpAll(reasonText('folderCopied')),
		jobEngine.recover(unlocked, { isCopy }),
	])
	await keepFolderMark(jobStore)
}
