import { ASSET_SCHEMES, type Board } from '#shared'
import { ipcClient } from '../../core/ipcClient'

const ADDRESSES = new RegExp(`(?:${ASSET_SCHEMES.join('|')}):[^\\s"'\\\\?#)<>]+`, 'g')

export interface FileCount {
	count: number
	/** Of these, on this computer. */
	missing: number
}

/** The files of this computer that a board names: those in buckets are seen elsewhere too. */
export async function countFiles({ nodes }: Pick<Board, 'nodes'>): Promise<FileCount> {
	const urls = [...new Set(JSON.stringify(nodes).match(ADDRESSES))]
	const missing = (await ipcClient.assets.findMissing.invoke({ urls })).length
	return { count: urls.length, missing }
}
