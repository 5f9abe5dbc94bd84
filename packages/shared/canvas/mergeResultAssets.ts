import type { NodeData } from './nodeData'
import { textsOf } from './nodeFields'

/** Two parallel lists, the file that the node shows first. */
export interface ResultFiles {
	assetUrls: string[]
	fileIds: string[]
}

/** The new results, then those that the node had. One that agents or uploads have placed may stand in no list. */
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
