/*
 * Lets the user choose a file and stores it in an existing node, either among the node's own
 * results or by turning the node into the kind that fits the file. Both entry points pick the file
 * first, then give `fillNode` an async step that checks and loads it and returns a function from a
 * node to its changed fields. As that function exists only once the loading is over, the fields
 * can be worked out from the node it is then given. The result's shape is taken last.
 */
import type { CanvasNode, ImportedAsset } from '#shared'
import { translateStored } from '../../../app/locale'
import { fillNode } from '../../assets/nodeUploads'
import { pickFile } from '../../assets/pickFile'
import { acceptedTypeOf, uploadFileAsAsset } from '../../assets/uploadFileAsAsset'
import { mergeResultAssets, oneCell } from '../../generation/results'
import { isRunning } from '../../generation/runs'
import { takeResultShape } from '../../generation/takeResultShape'
import { type NodeData, textsOf } from '../../nodeFields'
import { DOCUMENT_ACCEPT, isDocument, loadIntoText } from '../../text/pickTextNodeFile'

export type UploadKind = 'image' | 'video'

/** Puts a chosen picture or film into a node of that kind, before the results it has. */
export async function uploadMedia(nodeId: string, kind: UploadKind): Promise<void> {
	const file = await pickFile(`${kind}/*`)
	if (!file) return
	await fillNode(nodeId, async () => {
		const mimeType = await acceptedTypeOf(file)
		// The picker's filter doesn't guarantee the type, so it is checked here. An unknown type
		// fails as well.
		if (!mimeType?.startsWith(kind)) {
			throw new Error(translateStored(`node.overlay.${kind}.upload.unsupported`, { name: file.name }))
		}
		const asset = await uploadFileAsAsset(file, mimeType)
		return (node) => withUpload(node, kind, { ...asset, name: file.name })
	})
	await takeResultShape(nodeId)
}

/** Turns a node into one of the kind of a chosen file. */
export async function uploadAnything(nodeId: string): Promise<void> {
	const file = await pickFile(`image/*,video/*,${DOCUMENT_ACCEPT}`)
	if (!file) return
	const { name } = file
	await fillNode(nodeId, async () => {
		if (isDocument(name)) {
			const fill = await loadIntoText(file)
			// Empty data drops what the node held as its former kind. The fields from `fill` come
			// last and win over `type` and `label`.
			return (node) => ({ type: 'prompt', label: name, ...fill({ ...node, data: {} }) })
		}
		const mimeType = await acceptedTypeOf(file)
		// "video/mp4" gives "video", while "audio/mpeg" or an unknown type gives `undefined` and
		// ends in the error below.
		const kind = (['image', 'video'] as const).find((kind) => mimeType?.startsWith(kind))
		if (!kind) throw new Error(translateStored('canvas.uploadUnsupported', { name }))
		const asset = await uploadFileAsAsset(file, mimeType)
		return (node) => ({ type: kind, label: name, ...withUpload({ ...node, data: {} }, kind, { ...asset, name }) })
	})
	await takeResultShape(nodeId)
}

function withUpload(
	node: CanvasNode,
	kind: UploadKind,
	{ assetUrl, fileId, name, sizeBytes }: ImportedAsset & { name: string },
): Partial<CanvasNode> {
	// An error or a poster belongs to the former result and must not outlive it.
	const { error, posterUrl, ...data }: NodeData = node.data ?? {}
	const known = textsOf(data.assetUrls).length > 0
	// Nodes of single results may have no lists.
	const before = known ? data : { assetUrls: [data[`${kind}Url`]], fileIds: [data[`${kind}FileId`]] }
	// A generation under way goes on, and lands in its turn.
	const { jobId, ...settled }: NodeData = { ...data, status: 'completed' }
	// Later keys win, so the new file's fields replace those copied from the old data. 1,572,864
	// bytes are stored as "1.50 MB".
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
