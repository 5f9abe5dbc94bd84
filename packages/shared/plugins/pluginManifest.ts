/** What a plugin's folder says of itself, in its `manifest.json`. */
export interface PluginManifest {
	id: string
	name: string
	version: string
	author?: string
	description?: string
	minAppVersion?: string
	/** The module that every window imports. */
	main?: string
	/** The module that the main process loads. */
	nodeEntry?: string
	theme?: { files: string[] }
	/** The SHA-256 of the plugin's files, in hexadecimal digits. */
	integrity?: string
	/** By plugin id, the lowest version that will do. */
	dependencies?: Record<string, string>
	/** `trusted` opens the main process to the plugin. One that is `safe` only reads the canvas, and changes how nodes look. */
	trust?: string
	/** Told to people before they install the plugin. */
	permissions?: string[]
	categories?: string[]
}

/** A plugin's id, and also the name of one of its stores or secrets. */
export const isValidPluginId = (id: string): boolean => /^[\w.:-]+$/.test(id) && !id.includes('..')

/** A folder of the plugins folder that names a plugin, enabled or not. */
export interface DiscoveredPlugin {
	id: string
	name: string
	version: string
	icon?: string
	description?: string
	builtin: false
}

export interface PluginMeta {
	id: string
	name: string
	version: string
	builtin: boolean
	description?: string
}

/** A kind of node that a plugin offers, as the main process knows it. */
export interface PluginNodeDefinition {
	type: string
	label: string
	icon: string
	modality?: string
	connectsTo: string[]
}

/** A vendor type that a plugin has brought. */
export interface PluginProviderContribution {
	pluginId: string
	type: string
	/** What the vendor can be asked for. */
	modalities: string[]
	keyLabel?: string
	requiresKey?: boolean
	/** A key is stored for it. */
	hasKey: boolean
}
