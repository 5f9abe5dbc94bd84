import { readdir } from 'node:fs/promises'
import { basename } from 'node:path'
import { assetPathOf } from '../../core/assetPath'
import { assetsDir } from '../../core/paths'

/** Returns the URLs whose files are not on this computer. */
export async function findMissing(urls: readonly string[]): Promise<string[]> {
	const names = new Set(await readdir(assetsDir).catch(() => []))
	return urls.filter((url) => !names.has(basename(assetPathOf(url) ?? '')))
}
