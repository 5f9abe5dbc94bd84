import type { ReactNode } from 'react'
import { attemptFor } from '../pluginFaults'
import type { ControlSpec } from '../registries/nodeUiContributions'

/** Read at each drawing. */
export type SettingFlag = boolean | (() => boolean) | undefined

export const readFlag = (flag: SettingFlag, fallback: boolean): boolean =>
	(typeof flag === 'function' ? flag() : flag) ?? fallback

/** One row. Of its kinds the first one counts: control, render, action, heading. */
export interface SettingItem {
	name: string
	desc?: string
	visible?: SettingFlag
	control?: ControlSpec
	render?(): ReactNode
	/** A text that it answers is shown beside the button. */
	action?(): unknown
	actionLabel?: string
	/** Asked before the action. */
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

/** Rows that people move, remove and add: the plugin changes them, and says so to the listener it was given. */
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

/** What a plugin registers: rows as data, or a page that it draws itself by `render`. */
export interface PluginSettingsTab {
	id?: string
	label?: string
	icon?: unknown
	/** Being there, it says that the tab has its rows as data. */
	getSettingDefinitions?(): unknown
	settingItems?: SettingEntry[]
	getControlValue?(key: string): unknown
	setControlValue?(key: string, value: unknown): unknown
	_setChangeListener?(listener?: () => void): void
	update?(): void
	hide?(): void
	/** What the plugin has stored was changed, maybe in another window. */
	refresh?(): void
	render?(): ReactNode
}

/** As the settings window shows it. */
export interface ShownSettingsTab {
	id: string
	label: string
	icon?: unknown
	render(): ReactNode
}

/** Empty for a tab without an id. */
export const pluginIdOf = ({ id = '' }: Pick<PluginSettingsTab, 'id'>): string => id.split(':')[0]!

const tabsOnScreen = new Map<string, Set<PluginSettingsTab>>()

/** The returned function says that the tab has left the screen. */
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
