/*
 * Describes the tabs of the settings as data, so that their order, labels and panels are kept in
 * one place. `SettingsNavigation` draws them section by section, and `SettingsWindow` joins the
 * sections into one list and gives each panel a `TabPanel`. The first tab of that list is also
 * shown when the chosen one has disappeared, so changing the order can change that too. The panels
 * are lazy, so they have to be drawn inside a `Suspense`.
 */
import {
	Bot,
	Cloud,
	Cpu,
	Database,
	Info,
	Keyboard,
	type LucideIcon,
	Palette,
	Puzzle,
	Route,
	User,
	Volume2,
} from 'lucide-react'
import { type ComponentType, type LazyExoticComponent, lazy } from 'react'
import type { TextKey } from '../../core/locale'
import type { SettingsTabId } from '../../frame/windows/openSettings'

export interface SettingsTab {
	/**
	 * Links the tab with its panel and serves as a React key, so it has to be unique, also among
	 * the tabs of plugins. `SettingsWindow` relies on two of them by name: it starts with `about`
	 * if no known tab is asked for, and with `ai_providers` if `web_accounts` is.
	 */
	id: SettingsTabId
	/**
	 * A key and not a text, so the label is translated when it is drawn.
	 */
	label: TextKey
	icon: LucideIcon
	/**
	 * Created once, when this module is loaded. Created while drawing, it would be a new component
	 * each time, and the panel would lose its state.
	 */
	Panel: LazyExoticComponent<ComponentType>
}

interface SettingsSection {
	heading: TextKey
	tabs: SettingsTab[]
}

/**
 * `lazy` expects an object with the component as `default`, but the panels are named exports, so
 * this wraps what `load` returns.
 */
const panel = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))

/** In the order of the navigation. A panel is loaded when its tab is first shown. Sections without tabs are hidden. */
export const SETTINGS_SECTIONS: readonly SettingsSection[] = [
	{
		heading: 'settings.section.ai',
		tabs: [
			{
				id: 'ai_providers',
				label: 'settings.tab.providers',
				icon: Cpu,
				Panel: panel(async () => (await import('../providers/ProvidersPanel')).ProvidersPanel),
			},
			{
				id: 'model_router',
				label: 'settings.tab.routing',
				icon: Route,
				Panel: panel(async () => (await import('../routing/RoutingPanel')).RoutingPanel),
			},
			{
				id: 'agent',
				label: 'settings.tab.agent',
				icon: Bot,
				Panel: panel(async () => (await import('../agent/AgentPanel')).AgentPanel),
			},
		],
	},
	{
		heading: 'settings.section.workspace',
		tabs: [
			{
				id: 'cloud_storage',
				label: 'settings.tab.cloud',
				icon: Cloud,
				Panel: panel(async () => (await import('../cloudStorage/CloudStoragePanel')).CloudStoragePanel),
			},
			{
				id: 'storage',
				label: 'settings.tab.storage',
				icon: Database,
				Panel: panel(async () => (await import('../storage/StoragePanel')).StoragePanel),
			},
			{
				id: 'account',
				label: 'settings.tab.account',
				icon: User,
				Panel: panel(async () => (await import('../account/AccountPanel')).AccountPanel),
			},
			{
				id: 'plugins',
				label: 'settings.tab.plugins',
				icon: Puzzle,
				Panel: panel(async () => (await import('../plugins/PluginsPanel')).PluginsPanel),
			},
		],
	},
	{
		heading: 'settings.section.system',
		tabs: [
			{
				id: 'appearance',
				label: 'settings.tab.appearance',
				icon: Palette,
				Panel: panel(async () => (await import('../appearance/AppearancePanel')).AppearancePanel),
			},
			{
				id: 'sound',
				label: 'settings.tab.sound',
				icon: Volume2,
				Panel: panel(async () => (await import('../sound/SoundPanel')).SoundPanel),
			},
			{
				id: 'shortcuts',
				label: 'settings.tab.shortcuts',
				icon: Keyboard,
				Panel: panel(async () => (await import('../shortcuts/ShortcutsPanel')).ShortcutsPanel),
			},
			{
				id: 'about',
				label: 'settings.tab.about',
				icon: Info,
				Panel: panel(async () => (await import('../about/AboutPanel')).AboutPanel),
			},
		],
	},
]
