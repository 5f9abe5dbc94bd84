import { ipcClient } from '../ipcClient'
import { reportUiError } from '../reportUiError'

export type WindowRole = Extract<Parameters<typeof ipcClient.windows.open.invoke>[0], string>

/** Opens a secondary window, or brings it to the front; with a tab, on that tab. */
export function openWindow(role: WindowRole, tab?: string): void {
	ipcClient.windows.open.invoke({ role, tab }).catch((error) => reportUiError(error, { context: `${role}.open` }))
}
