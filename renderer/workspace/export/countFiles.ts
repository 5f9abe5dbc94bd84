import { ASSET_SCHEMES, type Board } from '#shared'
import { ipcClient } from '../../core/ipcClient'

const ADDRESSES = new RegExp(`(?:${ASSET_SCHEMES.join('|')}):[^\\s"'\\\\?#)<>]+`, 'g')

export interface FileCount {
	count: number
	/** How many of these files are missing on this computer. */
	missing: number
}

/** Counts the media files that a board needs from this computer. Files in buckets don't count. */
export async function countFiles({ nodes }: Pick<Board, 'nodes'>): Promise<FileCount> {
	const urls = [...new Set(JSON.stringify(nodes).match(ADDRESSES))]
	const missing = (await ipcClient.assets.findMissing.invoke({ urls })).length
	return { count: urls.length, missing }
}
