import { reasonText } from '#shared'
import { pendingChains } from './chains/pendingChains'
import { isCopiedFolder, keepFolderMark } from './copiedFolder'
import { jobEngine } from './jobEngine'
import { jobStore } from './jobStore'

/**
 * Goes on with what earlier runs of the app have left. In a copy of the data folder it ends all that no vendor has taken:
 * the app that has the original may order the same, and that would be paid twice.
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
