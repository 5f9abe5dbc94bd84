import type { PluginManifest, RegistryEntry } from '#shared'

/** What the user is told about a plugin. The version of a market entry may be unknown. */
export type ShownPlugin = Omit<PluginManifest, 'version'> & { version?: string }

/** Whether the plugin has any code. One that only brings a theme has none. */
export const runsCode = ({ main, nodeEntry }: Pick<ShownPlugin, 'main' | 'nodeEntry'>): boolean =>
	main !== undefined || nodeEntry !== undefined

/** An entry of the market with what its release says of itself, if that is known. */
export function shownEntry(entry: RegistryEntry, release: PluginManifest | null | undefined): ShownPlugin {
	const { id, name, author, description, tag } = entry
	// Until its release is known, the user is told that the plugin may run code.
	const told = release ?? { main: 'main.js', version: tag?.slice(1), description: undefined }
	return { ...told, id, name, author, description: description ?? told.description }
}
