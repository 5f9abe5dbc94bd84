import { ipcClient } from '../../core/ipcClient'
import { reportUiError } from '../reportUiError'

export type WindowRole = Extract<Parameters<typeof ipcClient.windows.open.invoke>[0], string>

export type ProviderField = 'key' | 'models' | 'account'

/** Opens a secondary window, or brings it to the front; with a tab, on that tab. */
export const openWindow = (role: WindowRole, tab?: string): void => open({ role, tab })

/** Opens the window that shows each step of an agent's work. */
export const openTrace = (traceId: string): void => open({ role: 'trace', traceId })

/** Opens the settings at a provider's card, and there the part that the user has to change. */
export const openProvider = (provider: string, field: ProviderField): void =>
	open({ role: 'settings', tab: 'ai_providers', provider, field })

function open(request: Exclude<Parameters<typeof ipcClient.windows.open.invoke>[0], string>): void {
	const { role } = request
	ipcClient.windows.open.invoke(request).catch((error) => reportUiError(error, { context: `${role}.open` }))
}
