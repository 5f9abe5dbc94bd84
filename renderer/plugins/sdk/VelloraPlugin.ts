/*
 * Connects a plugin's class to the app: it forwards storage and registrations to the plugin's
 * context and puts the plugin's id before the ids of commands, panels and the like. Cleanups go to
 * the context's list, while child components stay in this object and are unloaded by `teardown`.
 */
import type { PluginManifest } from '#shared'
import type { NodeUiContribution } from '../../contributions/registries/nodeUiContributions'
import type {
	PluginCommand,
	PluginMenuItem,
	PluginPanel,
	PluginShortcut,
	PluginToolbarButton,
} from '../../contributions/registries/pluginUiRegistry'
import type { PluginSettingsTab } from '../../contributions/settings/settingsTab'
import type { PluginContext } from '../context/buildPluginContext'
import type { PluginMigration } from '../host/migratePlugin'
import { PluginComponent } from './PluginComponent'

type Settings = Record<string, unknown>

/** The base class for plugins. Each window makes an instance of the class that a plugin's `main` module exports. */
export class VelloraPlugin extends PluginComponent {
	settings?: Settings
	declare migrations?: PluginMigration[]

	constructor(
		readonly manifest: PluginManifest,
		readonly app: PluginContext,
	) {
		super()
		// An instance counts as loaded from the start, so `addChild` loads a child at once, and
		// calling `load()` returns without running `onload`.
		this._loaded = true
		// The plugin manager calls `onunload` itself, and this cleanup right after it.
		app.registerCleanup(() => {
			// This is cleared first, so a later `unload()` does nothing and `onunload` doesn't run
			// twice.
			this._loaded = false
			this.teardown()
		})
	}

	loadData(): Promise<unknown> {
		return this.app.storage.load()
	}
	saveData(data: unknown): Promise<void> {
		return this.app.storage.save(data)
	}

	async loadSettings(defaults: Settings = {}): Promise<Settings> {
		// `Object(undefined)` is an empty object, so with nothing stored the defaults remain. The
		// merge is shallow: a stored nested object replaces the whole default one.
		const settings: Settings = { ...defaults, ...Object(await this.loadData()) }
		this.settings = settings
		return settings
	}
	saveSettings(): Promise<void> {
		return this.saveData(this.settings ?? {})
	}

	/**
	 * The inherited `registerEvent`, `registerDomEvent` and `registerInterval` call this too, so
	 * what they start also ends with the context's cleanups.
	 */
	override register(cleanup: () => void): void {
		this.app.registerCleanup(cleanup)
	}

	/**
	 * For a plugin with the id 'a', 'open' becomes 'a:open', and 'a:open' stays as it is, so
	 * prefixing twice does no harm.
	 */
	prefixId(id: string): string {
		if (typeof id !== 'string' || !id) throw new TypeError('What a plugin registers needs a text as its id')
		const prefix = `${this.manifest.id}:`
		return id.startsWith(prefix) ? id : prefix + id
	}

	addSettingTab<Tab extends PluginSettingsTab>(tab: Tab): Tab {
		// The tab itself is changed, not a copy as in `#add`, because it may be an instance with
		// methods of its own.
		tab.id = this.prefixId(tab.id || 'settings')
		tab.label ||= this.manifest.name
		tab.update?.()
		this.app.ui.registerSettingsTab(tab)
		return tab
	}

	addCommand(command: PluginCommand): PluginCommand {
		return this.#add(command, this.app.ui.registerCommand)
	}
	addToolbarButton(button: PluginToolbarButton): PluginToolbarButton {
		return this.#add(button, this.app.ui.registerToolbarButton)
	}
	addPanel(panel: PluginPanel): PluginPanel {
		return this.#add(panel, this.app.ui.registerPanel)
	}
	addContextMenuItem(item: PluginMenuItem): PluginMenuItem {
		return this.#add(item, this.app.ui.registerContextMenu)
	}
	addShortcut(shortcut: PluginShortcut): PluginShortcut {
		return this.#add(shortcut, this.app.ui.registerShortcut)
	}

	addNodeUI(types: string[], contribution: NodeUiContribution): void {
		this.app.registerNodeUI(types, contribution)
	}

	/**
	 * Callers need the returned copy to see the prefixed id, because the entry they passed keeps
	 * its old one.
	 */
	#add<Entry extends { id: string }>(entry: Entry, register: (entry: Entry) => void): Entry {
		const own = { ...entry, id: this.prefixId(entry.id) }
		register(own)
		return own
	}
}
