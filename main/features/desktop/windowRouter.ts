import { windowForSender } from '../../core/windowManager'
import { invokeProcedure, sendProcedure } from '../../ipc/procedures'

/** The calling page's own window. */
export const windowRouter = {
	getInfo: invokeProcedure(async ({ senderId }) => ({ id: senderId, ...(await windowForSender(senderId)?.bounds()) })),
	maximize: sendProcedure(({ senderId }) => ignoreFailure(windowForSender(senderId)?.maximize())),
	minimize: sendProcedure(({ senderId }) => ignoreFailure(windowForSender(senderId)?.minimize())),
	close: invokeProcedure(({ senderId }) => {
		// Not awaited, because the page that gets the answer is closed together with the window.
		ignoreFailure(windowForSender(senderId)?.close())
		return { success: true }
	}),
}

const ignoreFailure = (change: Promise<void> | undefined): void => {
	change?.catch((error) => console.warn('[window]', error))
}
