/** The content of a plugin's `manifest.json`. */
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
	/** The SHA-256 of the files that the fields above name, in hexadecimal digits. */
	integrity?: string
	/** The plugins that this one needs, by id, each with its lowest usable version. */
	dependencies?: Record<string, string>
	/**
	 * `trusted` plugins also get functions of the main process. On the canvas, `safe` ones may change only how nodes
	 * look.
	 */
	trust?: string
	/** Shown to the user before the plugin is installed. */
	permissions?: string[]
	categories?: string[]
}

/** Whether a text can be the id of a plugin, or the name of one of its stores or secrets. */
export const isValidPluginId = (id: string): boolean => /^[\w.:-]+$/.test(id) && !id.includes('..')

/** A plugin in the plugins folder, whether it is enabled or not. */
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
	/** What the vendor can make, such as "image". */
	modalities: string[]
	keyLabel?: string
	requiresKey?: boolean
	/** Whether a key is stored for the vendor. */
	hasKey: boolean
}
