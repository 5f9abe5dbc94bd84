import { ipcClient } from '../ipcClient'
import { reportUiError } from '../reportUiError'

export type SettingsTabId =
	| 'ai_providers'
	| 'model_router'
	| 'agent'
	| 'cloud_storage'
	| 'storage'
	| 'account'
	| 'plugins'
	| 'appearance'
	| 'sound'
	| 'shortcuts'
	| 'about'

/** Opens the settings window, or brings it to the front; with a tab, on that tab. */
export function openSettings(tab?: SettingsTabId): void {
	ipcClient.windows.open
		.invoke({ role: 'settings', tab })
		.catch((error) => reportUiError(error, { context: 'settings.open' }))
}
