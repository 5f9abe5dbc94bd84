import { type ReactNode, useSyncExternalStore } from 'react'
import { runPluginAction } from '../runPluginAction'
import { adaptSettingsTab } from '../settings/adaptSettingsTab'
import type { PluginSettingsTab, ShownSettingsTab } from '../settings/settingsTab'
import { createChanges } from './createChanges'

export interface PluginCommand {
	id: string
	title: string
	subtitle?: string
	action(): unknown
}

export interface PluginToolbarButton {
	id: string
	label?: string
	/** Shown as text, such as an emoji. */
	icon?: string
	onClick(click: unknown): unknown
}

export interface PluginPanel {
	id: string
	title: string
	render(): ReactNode
}

export interface PluginMenuItem {
	id: string
	label: string
	/** The name of an icon of `lucide-react`. */
	icon?: string
	action(selectedNodeIds: string[], canvasX: number, canvasY: number): unknown
	/** Offered only while a node of such a type is selected. */
	nodeTypes?: string[] | string
}

export interface PluginShortcut {
	id: string
	/** Such as `Ctrl+Shift+P`, with Ctrl, Alt and Shift in this order. The app's own keys never reach a plugin. */
	key: string
	action(): unknown
}

/** A dialog over the canvas window. */
export interface PluginModal {
	title: string
	/** In px. */
	width?: number
	render(): ReactNode
}

/** A dialog with an element that the plugin has built itself. */
export interface PluginModalObject {
	title: string
	width?: number
	contentEl: HTMLElement
	onOpen?(): unknown
	onClose?(): unknown
}

interface Entries {
	commands: PluginCommand
	toolbarButtons: PluginToolbarButton
	panels: PluginPanel
	menuItems: PluginMenuItem
	settingsTabs: ShownSettingsTab
	shortcuts: PluginShortcut
}

/** All registered entries, by id. Registering an id again replaces the entry, which keeps its place in the list. */
const entries: { [Kind in keyof Entries]: Map<string, Entries[Kind]> } = {
	commands: new Map(),
	toolbarButtons: new Map(),
	panels: new Map(),
	menuItems: new Map(),
	settingsTabs: new Map(),
	shortcuts: new Map(),
}

const changes = createChanges()

type AnyModal = PluginModal | PluginModalObject

let modalsOpened = 0
let active: { number: number; modal: AnyModal; pluginId?: string } | undefined

function endModal(): void {
	const modal = active?.modal
	active = undefined
	if (modal && 'contentEl' in modal) void runPluginAction(() => modal.onClose?.())
}

const register =
	<Entry extends { id: string }>(kept: Map<string, Entry>) =>
	(entry: Entry): void => {
		// Without an id, the entry could never be removed.
		if (typeof entry?.id !== 'string' || !entry.id)
			throw new TypeError('What a plugin registers needs a text as its id')
		kept.set(entry.id, entry)
		changes.tell()
	}

/** Says whether an id belongs to a plugin: it is the plugin's id, or begins with that id and a colon. */
export const isOfPlugin = (id: string, pluginId: string): boolean => id === pluginId || id.startsWith(`${pluginId}:`)

/** What plugins add to this window. */
export const pluginUiRegistry = {
	registerCommand: register(entries.commands),
	registerToolbarButton: register(entries.toolbarButtons),
	registerPanel: register(entries.panels),
	registerContextMenu: register(entries.menuItems),
	registerShortcut: register(entries.shortcuts),
	registerSettingsTab: (tab: PluginSettingsTab): void => register(entries.settingsTabs)(adaptSettingsTab(tab)),
	/** Adds a style sheet to the whole page. Another call with the same id replaces it. */
	registerStyle(styleId: string, css: string): void {
		const id = `plugin-style-${styleId}`
		const element = document.getElementById(id) ?? document.head.appendChild(document.createElement('style'))
		element.id = id
		element.textContent = css
	},

	/**
	 * Shows a dialog, which disappears with its plugin. A dialog that is open is replaced without a call of its
	 * `onClose`.
	 */
	openModal(modal: AnyModal, pluginId?: string): void {
		active = { number: ++modalsOpened, modal, pluginId }
		changes.tell()
	},
	closeModal(): void {
		endModal()
		changes.tell()
	},
	getActiveModal: () => active,

	listCommands: () => [...entries.commands.values()],
	listToolbarButtons: () => [...entries.toolbarButtons.values()],
	listPanels: () => [...entries.panels.values()],
	listContextMenuItems: () => [...entries.menuItems.values()],
	listSettingsTabs: () => [...entries.settingsTabs.values()],
	listShortcuts: () => [...entries.shortcuts.values()],
	subscribe: changes.subscribe,
	/** Another number after each change. */
	revision: changes.revision,

	unregisterPlugin(pluginId: string): void {
		for (const kept of Object.values(entries)) {
			for (const id of kept.keys()) if (isOfPlugin(id, pluginId)) kept.delete(id)
		}
		if (active?.pluginId === pluginId) endModal()
		changes.tell()
	},
}

/** Draws the component again whenever plugins add or remove something. */
export function usePluginUi(): typeof pluginUiRegistry {
	useSyncExternalStore(changes.subscribe, changes.revision)
	return pluginUiRegistry
}
