import { compareVersions, type PluginManifest, type RegistryEntry } from '#shared'

/** How a market entry compares with the plugin that is installed under its id. */
export type Standing = 'new' | 'current' | 'outdated' | 'other'

export function entryStanding(
	release: PluginManifest | null | undefined,
	installed: Pick<PluginManifest, 'version' | 'integrity'> | undefined,
): Standing {
	if (!installed) return 'new'
	if (!release) return 'other'
	const newer = compareVersions(release.version, installed.version)
	if (newer > 0) return 'outdated'
	// A theme that the user has saved as a plugin may have the same id and version as one of the market.
	return newer === 0 && release.integrity === installed.integrity ? 'current' : 'other'
}

const TRUSTED_OWNERS = ['vellora/', 'torvane/']
export const isOfficialRepo = ({ repo }: Pick<RegistryEntry, 'repo'>): boolean =>
	TRUSTED_OWNERS.some((owner) => repo.startsWith(owner))
