import { ipcClient } from '../core/ipcClient'
import { translateStored } from '../core/locale'
import { reportUiError } from './reportUiError'

/** Opens a page of the web in the browser of the system. */
export function openInBrowser(url: string): void {
	ipcClient.system.openExternal.invoke({ url }).catch((error) => {
		const userMessage = translateStored('errors.openExternalFailed')
		reportUiError(error, { context: 'system.openExternal', userMessage })
	})
}
