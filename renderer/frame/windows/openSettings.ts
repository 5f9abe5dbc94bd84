import { openWindow } from './openWindow'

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
export const openSettings = (tab?: SettingsTabId): void => openWindow('settings', tab)
