import type { CanvasNode, ImportedAsset, NodeData } from '#shared'
import { translateStored } from '../../app/locale'
import { mergeResultAssets, oneCell } from '../generation/results'
import { isRunning } from '../generation/runs'
import type { NodeFiles } from '../kinds/nodeKind'
import { textsOf } from '../nodeFields'
import { acceptedTypeOf, uploadFileAsAsset } from './uploadFileAsAsset'

export type UploadKind = 'image' | 'video' | 'audio'

/** Each is laid before the results that the node has, or, where it can only have one, in place of that. */
export const mediaFiles = (kind: UploadKind, holds: 'many' | 'one'): NodeFiles => ({
	accept: `${kind}/*`,
	async load(file) {
		const { name } = file
		const mimeType = await acceptedTypeOf(file)
		if (!mimeType?.startsWith(kind))
			throw new Error(translateStored(`node.overlay.${kind}.upload.unsupported`, { name }))
		const asset = await uploadFileAsAsset(file, mimeType)
		return (node) => ({
			...(holds === 'many' && oneCell(node)),
			description: translateStored(`node.overlay.fileDesc.${kind}`, { name }),
			data: {
				...settledData(node),
				...(holds === 'many' ? laidFirst(node, kind, asset) : { fileId: asset.fileId }),
				[`${kind}Url`]: asset.assetUrl,
				[`${kind}FileId`]: asset.fileId,
				[`${kind}Name`]: name,
				[`${kind}Size`]: `${(asset.sizeBytes / 1_048_576).toFixed(2)} MB`,
			},
		})
	},
})

/** A failure is over. A generation under way goes on, and lands in its turn. */
export function settledData(node: CanvasNode): NodeData {
	const { error, posterUrl, ...data }: NodeData = node.data ?? {}
	const { jobId, ...settled }: NodeData = { ...data, status: 'completed' }
	return isRunning(node) ? data : settled
}

function laidFirst({ data = {} }: CanvasNode, kind: UploadKind, { assetUrl, fileId }: ImportedAsset): NodeData {
	// Nodes of single results may have no lists.
	const single = { assetUrls: [data[`${kind}Url`]], fileIds: [data[`${kind}FileId`]] }
	const before = textsOf(data.assetUrls).length > 0 ? data : single
	return { ...mergeResultAssets(before, { assetUrls: [assetUrl], fileIds: [fileId] }), expanded: false }
}
