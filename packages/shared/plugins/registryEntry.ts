/** A plugin or theme of the market, as the catalog lists it. Its author publishes it as releases of a repository. */
export interface RegistryEntry {
	id: string
	name: string
	author: string
	/** "owner/name" */
	repo: string
	description?: string
	/** The reviewed release, such as "v1.2.0". Without `tag` and `sha256`, the latest release is installed. */
	tag?: string
	/** The SHA-256 of the reviewed archive, in hexadecimal digits. */
	sha256?: string
}

export const CODE_HOST = 'https://github.com'

/** The URL of a file in an entry's release, which is `manifest.json` or the archive. */
const releaseFileUrl = ({ repo, tag }: Pick<RegistryEntry, 'repo' | 'tag'>, name: string): string =>
	`${CODE_HOST}/${repo}/releases/${tag ? `download/${tag}` : 'latest/download'}/${name}`

export const releaseManifestUrl = (entry: Pick<RegistryEntry, 'repo' | 'tag'>): string =>
	releaseFileUrl(entry, 'manifest.json')

/** The URL of the archive that is installed. */
export const releaseZipUrl = (entry: Pick<RegistryEntry, 'id' | 'repo' | 'tag'>): string =>
	releaseFileUrl(entry, entry.tag ? `${entry.id}-${entry.tag.slice(1)}.zip` : `${entry.id}.zip`)
