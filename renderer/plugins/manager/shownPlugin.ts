import type { PluginManifest, RegistryEntry } from '#shared'

/** What people are told of a plugin; a release of the market may not have told its version. */
export type ShownPlugin = Omit<PluginManifest, 'version'> & { version?: string }

/** Whether it has anything to run: a theme alone is only read. */
export const runsCode = ({ main, nodeEntry }: Pick<ShownPlugin, 'main' | 'nodeEntry'>): boolean =>
	main !== undefined || nodeEntry !== undefined

/** An entry of the market with what its release says of itself, if that is known. */
export function shownEntry(entry: RegistryEntry, release: PluginManifest | null | undefined): ShownPlugin {
	const { id, name, author, description, tag } = entry
	// As long as nothing else is known, it may run code.
	const told = release ?? { main: 'main.js', version: tag?.slice(1), description: undefined }
	return { ...told, id, name, author, description: description ?? told.description }
}
