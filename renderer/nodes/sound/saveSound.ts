/*
 * Asks for the copy over IPC and shows a toast when it was saved or has failed.
 */
import { whyOf } from '#shared'

import { showToast } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, translateStored } from '../../core/locale'

/** Copies a sound to where the user wants it. */
export async function saveSound(assetUrl: string, name: string): Promise<void> {
	try {
		const { saved } = await ipcClient.video.save.invoke({ assetUrl, name, title: translateStored('audio.save') })
		// If `saved` is falsy, it ends without a toast, as that isn't an error.
		if (saved) showToast(translateStored('audio.saved'), 'success')
	} catch (error) {
		showToast(translateReason(whyOf(error)), 'error')
	}
}
