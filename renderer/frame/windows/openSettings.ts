import { openWindow } from './openWindow'

export type SettingsTabId =
	| 'ai_providers'
	/** The part of `ai_providers` with the services that users sign in to. */
	| 'web_accounts'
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

/** The tab that this settings window was opened on. */
export const askedTab = (): string | null => new URLSearchParams(location.search).get('tab')
