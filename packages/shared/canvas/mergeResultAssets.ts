import type { NodeData } from './nodeData'
import { textsOf } from './nodeFields'

/** The results of a node, the main one first. `fileIds` lacks results whose file id is unknown. */
export interface ResultFiles {
	assetUrls: string[]
	fileIds: string[]
}

/**
 * Puts new results before those that the node has. If the node has no list of results, the URL in a field such as
 * `imageUrl` counts, because agents may fill only that.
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
