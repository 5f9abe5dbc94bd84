import {
	type CanvasNode,
	errorText,
	findReason,
	mergeResultAssets,
	type NodeData,
	oneCell,
	textsOf,
	type Why,
	whyOf,
} from '#shared'
import { showToast } from '../../canvas/workspace/feedback'
import { translateReason, translateStored } from '../../core/locale'
import { isRunning } from '../generation/runs'
import type { NodeFiles } from '../kinds/nodeKind'
import { isStopped, type Loading } from './nodeUploads'
import { firstEnd } from './refreshExpiringUrls'
import { acceptedTypeOf, holdsHeic, uploadFileAsAsset } from './uploadFileAsAsset'
import { mediaTypeOf, pickUploadStorage, uploadToBucket } from './uploadToBucket'

export type UploadKind = 'image' | 'video' | 'audio'

/**
 * How uploaded files go into a node. A node that `holds` many shows the new file before its older results. A node that
 * holds one file loses the old one.
 */
export const mediaFiles = (kind: UploadKind, holds: 'many' | 'one'): NodeFiles => ({
	accept: `${kind}/*`,
	async load(file, loading) {
		const { name } = file
		const { url, fileId, sizeBytes, source } = await storeFile(file, kind, loading)
		return (node) => ({
			...(holds === 'many' && oneCell(node)),
			description: translateStored(`node.overlay.fileDesc.${kind}`, { name }),
			data: {
				...settledData(node),
				...(holds === 'many'
					? { ...mergeResultAssets(node.data, { assetUrls: [url], fileIds: [fileId] }, kind), expanded: false }
					: { fileId }),
				...(kind === 'image' && { refFileIds: [url, ...keptReferences(node)] }),
				...(source && { ...source, urlExpiresAt: firstEnd([node.data?.urlExpiresAt, source.urlExpiresAt]) }),
				[`${kind}Url`]: url,
				[`${kind}FileId`]: fileId,
				[`${kind}Name`]: name,
				[`${kind}Size`]: `${(sizeBytes / 1_048_576).toFixed(2)} MB`,
			},
		})
	},
})

/**
 * The references that the node keeps after an upload. The pictures that it shows aren't among them, because the next
 * prompt is about the newly uploaded picture.
 */
function keptReferences({ data }: CanvasNode): string[] {
	const shown = textsOf([data?.imageUrl, ...textsOf(data?.assetUrls)])
	return textsOf(data?.refFileIds).filter((url) => !shown.includes(url))
}

interface StoredFile {
	url: string
	fileId: string
	sizeBytes: number
	source?: NodeData
}

/**
 * Stores the file in the user's bucket, or on this computer if there is no usable bucket or the upload fails. If the
 * file changes during the upload, it is stored nowhere, because it may be a film that is still being exported.
 */
export async function storeFile(file: File, kind: UploadKind, loading: Loading): Promise<StoredFile> {
	const { name, size } = file
	const unsupported = () => new Error(translateStored(`node.overlay.${kind}.upload.unsupported`, { name }))
	const path = await globalThis.pageBridge?.fileUtils.getPathForFile(file)
	const bucket = path ? await pickUploadStorage() : undefined
	let failure: Why | undefined
	if (path && bucket) {
		const type = mediaTypeOf(file)
		// HEIC photos may go into a bucket, but not under a wrong name such as "a.jpg". `whyNotShown` needs the right name
		// to explain why the photo isn't shown.
		if (!type?.startsWith(kind) || (/jpeg|png/.test(type) && (await holdsHeic(file)))) throw unsupported()
		try {
			const { url, key, source } = await uploadToBucket(path, bucket.id, loading)
			return { url, fileId: key, sizeBytes: size, source }
		} catch (error) {
			if (isStopped(error) || findReason(errorText(error))?.name === 'uploadFileChanged') throw error
			failure = whyOf(error)
			loading.tellProgress(undefined)
		}
	}
	const mimeType = await acceptedTypeOf(file)
	if (!mimeType?.startsWith(kind)) {
		throw failure
			? new Error(translateStored('canvas.bucketFailed', { name, reason: translateReason(failure) }))
			: unsupported()
	}
	const { assetUrl, ...asset } = await uploadFileAsAsset(file, mimeType)
	if (failure) {
		showToast(translateStored('canvas.keptHere', { name, reason: translateReason(failure) }), 'warning', failure)
	}
	return { url: assetUrl, ...asset }
}

/**
 * The node's data after an upload, without the error of its last run. A generation that is still running goes on, and
 * `filledDuring` keeps its result from replacing the uploaded file.
 */
export function settledData(node: CanvasNode): NodeData {
	const { error, posterUrl, ...data }: NodeData = node.data ?? {}
	const { jobId, ...settled }: NodeData = { ...data, status: 'completed' }
	return isRunning(node) ? { ...data, filledDuring: jobId } : settled
}
