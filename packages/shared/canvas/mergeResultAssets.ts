import type { NodeData } from './nodeData'
import { textsOf } from './nodeFields'

/** Two parallel lists. The first file is the one that the node shows. */
export interface ResultFiles {
	assetUrls: string[]
	fileIds: string[]
}

/**
 * Puts new results before those that the node has. A file from an agent or an upload may be missing in the node's
 * lists, so its URL is then taken from a field such as `imageUrl`.
 */
export function mergeResultAssets(
	data: NodeData = {},
	{ assetUrls, fileIds }: ResultFiles,
	kind: 'image' | 'video' | 'audio',
): ResultFiles {
	const isListed = textsOf(data.assetUrls).length > 0
	const oldUrls = textsOf(isListed ? data.assetUrls : [data[`${kind}Url`]])
	const oldIds = isListed ? textsOf(data.fileIds) : [data[`${kind}FileId`]]
	const kept = oldUrls.flatMap((url, index) => (assetUrls.includes(url) ? [] : [{ url, fileId: oldIds[index] }]))
	return {
		assetUrls: [...assetUrls, ...kept.map(({ url }) => url)],
		fileIds: [...fileIds, ...textsOf(kept.map(({ fileId }) => fileId))],
	}
}
