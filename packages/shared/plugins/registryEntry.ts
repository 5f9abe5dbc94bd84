/** A plugin or theme of the market, as the catalog lists it. Its author publishes it as releases of a repository. */
export interface RegistryEntry {
	id: string
	name: string
	author: string
	/** "owner/name" */
	repo: string
	description?: string
	/** "vX.Y.Z", with `sha256`: only this release was reviewed. Without both, the latest one counts. */
	tag?: string
	/** Of the release's archive, in hexadecimal digits. */
	sha256?: string
}

export const CODE_HOST = 'https://github.com'

/** What the release of an entry holds: its `manifest.json`, or its archive. */
const releaseFileUrl = ({ repo, tag }: Pick<RegistryEntry, 'repo' | 'tag'>, name: string): string =>
	`${CODE_HOST}/${repo}/releases/${tag ? `download/${tag}` : 'latest/download'}/${name}`

export const releaseManifestUrl = (entry: Pick<RegistryEntry, 'repo' | 'tag'>): string =>
	releaseFileUrl(entry, 'manifest.json')

/** Where an entry is installed from. */
export const releaseZipUrl = (entry: Pick<RegistryEntry, 'id' | 'repo' | 'tag'>): string =>
	releaseFileUrl(entry, entry.tag ? `${entry.id}-${entry.tag.slice(1)}.zip` : `${entry.id}.zip`)
