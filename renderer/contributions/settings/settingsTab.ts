import type { ReactNode } from 'react'
import { attemptFor } from '../pluginFaults'
import type { ControlSpec } from '../registries/nodeUiContributions'

/** If the flag is a function, it is called each time the settings are drawn. */
export type SettingFlag = boolean | (() => boolean) | undefined

export const readFlag = (flag: SettingFlag, fallback: boolean): boolean =>
	(typeof flag === 'function' ? flag() : flag) ?? fallback

/** One row. If several of `control`, `render`, `action` and `heading` are set, the first one in this order counts. */
export interface SettingItem {
	name: string
	desc?: string
	visible?: SettingFlag
	control?: ControlSpec
	render?(): ReactNode
	/** If it returns a string, that is shown beside the button. */
	action?(): unknown
	actionLabel?: string
	/** A question that the user has to confirm before the action runs. */
	confirm?: string
	icon?: string
	variant?: string
	disabled?: SettingFlag
	heading?: boolean
}

export interface SettingGroup {
	type: 'group'
	heading?: string
	items: SettingItem[]
	visible?: SettingFlag
}

/**
 * Rows that the user can move, remove and add. The plugin changes `items` itself, and then calls the listener that
 * `_setChangeListener` gave it, so that the tab is drawn again.
 */
export interface SettingList {
	type: 'list'
	heading?: string
	items: SettingItem[]
	emptyState?: string
	addItem?: { name: string; action(): unknown }
	onReorder?(from: number, to: number): unknown
	onDelete?(index: number): unknown
}

export type SettingEntry = SettingItem | SettingGroup | SettingList

/** A settings tab of a plugin. It either describes its rows in `settingItems`, or draws its content with `render`. */
export interface PluginSettingsTab {
	id?: string
	label?: string
	icon?: unknown
	/** Never called. Its presence tells that the tab describes its rows in `settingItems`. */
	getSettingDefinitions?(): unknown
	settingItems?: SettingEntry[]
	getControlValue?(key: string): unknown
	setControlValue?(key: string, value: unknown): unknown
	_setChangeListener?(listener?: () => void): void
	update?(): void
	hide?(): void
	/** Called when the plugin's stored data has changed, perhaps in another window. */
	refresh?(): void
	render?(): ReactNode
}

/** A settings tab as the settings window shows it. */
export interface ShownSettingsTab {
	id: string
	label: string
	icon?: unknown
	render(): ReactNode
}

/** Empty for a tab without an id. */
export const pluginIdOf = ({ id = '' }: Pick<PluginSettingsTab, 'id'>): string => id.split(':')[0]!

const tabsOnScreen = new Map<string, Set<PluginSettingsTab>>()

/** Call this when the tab appears on the screen, and the returned function when it disappears. */
export function trackSettingsTab(pluginId: string, tab: PluginSettingsTab): () => void {
	const tabs = tabsOnScreen.get(pluginId) ?? new Set()
	tabsOnScreen.set(pluginId, tabs.add(tab))
	return () => {
		tabs.delete(tab)
		if (tabs.size === 0) tabsOnScreen.delete(pluginId)
	}
}

export function refreshPluginSettingsTabs(pluginId: string): void {
	for (const tab of tabsOnScreen.get(pluginId) ?? []) void attemptFor(pluginId, 'refresh()', () => tab.refresh?.())
}
