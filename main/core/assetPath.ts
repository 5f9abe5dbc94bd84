import { basename, join } from 'node:path'
import { ASSET_SCHEMES } from '#shared'
import { assetsDir, isSafeIdSegment } from './paths'

export const assetUrlOf = (path: string): string => `${ASSET_SCHEMES[0]}://asset/${encodeURIComponent(basename(path))}`

/** The path of the file that an asset URL names, always in the assets folder. `undefined` if the URL names none. */
export function assetPathOf(url: string): string | undefined {
	const name = fileNameOf(url)
	return name !== undefined && isSafeIdSegment(name) ? join(assetsDir, name) : undefined
}

function fileNameOf(url: string): string | undefined {
	try {
		const { host, pathname } = new URL(url)
		return decodeURIComponent(pathname).split('/').filter(Boolean).at(-1) ?? decodeURIComponent(host)
	} catch {
		return undefined
	}
}
