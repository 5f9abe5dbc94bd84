import { ipcClient } from '../../core/ipcClient'
import { reportUiError } from '../reportUiError'

export type WindowRole = Extract<Parameters<typeof ipcClient.windows.open.invoke>[0], string>

export type ProviderField = 'key' | 'models' | 'account'

/** Opens a secondary window, or brings it to the front; with a tab, on that tab. */
export const openWindow = (role: WindowRole, tab?: string): void => open({ role, tab })

/** Shows what an agent has done. */
export const openTrace = (traceId: string): void => open({ role: 'trace', traceId })

/** A provider's card in the settings, with what is to be mended there. */
export const openProvider = (provider: string, field: ProviderField): void =>
	open({ role: 'settings', tab: 'ai_providers', provider, field })

function open(request: Exclude<Parameters<typeof ipcClient.windows.open.invoke>[0], string>): void {
	const { role } = request
	ipcClient.windows.open.invoke(request).catch((error) => reportUiError(error, { context: `${role}.open` }))
}
