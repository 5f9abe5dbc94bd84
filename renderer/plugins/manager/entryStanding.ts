import { compareVersions, type PluginManifest, type RegistryEntry } from '#shared'

/** How an entry of the market stands to what is installed under its id. */
export type Standing = 'new' | 'current' | 'outdated' | 'other'

export function entryStanding(
	release: PluginManifest | null | undefined,
	installed: Pick<PluginManifest, 'version' | 'integrity'> | undefined,
): Standing {
	if (!installed) return 'new'
	if (!release) return 'other'
	const newer = compareVersions(release.version, installed.version)
	if (newer > 0) return 'outdated'
	// A look that people have saved may have the id and the version of a theme of the market.
	return newer === 0 && release.integrity === installed.integrity ? 'current' : 'other'
}

const TRUSTED_OWNERS = ['vellora/', 'torvane/']
export const isOfficialRepo = ({ repo }: Pick<RegistryEntry, 'repo'>): boolean =>
	TRUSTED_OWNERS.some((owner) => repo.startsWith(owner))
