import type { ComponentType } from 'react'
import type { TextKey } from '../../core/locale'
import { HotPlayground } from '../playground/HotPlayground'
import { InstalledPluginsTab } from './InstalledPluginsTab'
import { MarketTab, ThemesTab } from './MarketplaceTab'

export interface ManagerTabProps {
	/** `false` while another tab is shown. A tab that was visited stays mounted then. */
	isShown: boolean
}

interface ManagerTab {
	id: string
	/** The text may contain `{count}`, the number of enabled plugins. */
	label: TextKey
	Content: ComponentType<ManagerTabProps>
}

/** In the order of the tab bar. `showManagerTab` opens one of them. */
export const MANAGER_TABS: readonly ManagerTab[] = [
	{ id: 'plugins', label: 'pluginManager.tab.plugins', Content: InstalledPluginsTab },
	{ id: 'themes', label: 'pluginManager.tab.themes', Content: ThemesTab },
	{ id: 'market', label: 'pluginManager.tab.market', Content: MarketTab },
	{ id: 'playground', label: 'playground.tab', Content: HotPlayground },
]
