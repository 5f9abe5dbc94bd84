import type { CanvasNode, ImportedAsset, NodeData } from '#shared'
import { translateStored } from '../../app/locale'
import { mergeResultAssets, oneCell } from '../generation/results'
import { isRunning } from '../generation/runs'
import type { NodeFiles } from '../kinds/nodeKind'
import { textsOf } from '../nodeFields'
import { acceptedTypeOf, uploadFileAsAsset } from './uploadFileAsAsset'

export type UploadKind = 'image' | 'video'

/** Pictures or films, each laid before the results that the node has. */
export const mediaFiles = (kind: UploadKind): NodeFiles => ({
	accept: `${kind}/*`,
	async load(file) {
		const { name } = file
		const mimeType = await acceptedTypeOf(file)
		if (!mimeType?.startsWith(kind))
			throw new Error(translateStored(`node.overlay.${kind}.upload.unsupported`, { name }))
		const asset = await uploadFileAsAsset(file, mimeType)
		return (node) => withUpload(node, kind, { ...asset, name })
	},
})

function withUpload(
	node: CanvasNode,
	kind: UploadKind,
	{ assetUrl, fileId, name, sizeBytes }: ImportedAsset & { name: string },
): Partial<CanvasNode> {
	const { error, posterUrl, ...data }: NodeData = node.data ?? {}
	const known = textsOf(data.assetUrls).length > 0
	// Nodes of single results may have no lists.
	const before = known ? data : { assetUrls: [data[`${kind}Url`]], fileIds: [data[`${kind}FileId`]] }
	// A generation under way goes on, and lands in its turn.
	const { jobId, ...settled }: NodeData = { ...data, status: 'completed' }
	return {
		...oneCell(node),
		description: translateStored(`node.overlay.fileDesc.${kind}`, { name }),
		data: {
			...(isRunning(node) ? data : settled),
			...mergeResultAssets(before, { assetUrls: [assetUrl], fileIds: [fileId] }),
			[`${kind}Url`]: assetUrl,
			[`${kind}FileId`]: fileId,
			[`${kind}Name`]: name,
			[`${kind}Size`]: `${(sizeBytes / 1_048_576).toFixed(2)} MB`,
			expanded: false,
		},
	}
}
