import { nodeById } from '../../canvas/store'
import { translateStored } from '../../core/locale'
import { kindOfType, nodeKinds } from '../kinds/nodeKinds'
import { withData } from '../nodeFields'
import { storeFile, type UploadKind } from './mediaFiles'
import { fillNode } from './nodeUploads'
import { pickFile } from './pickFile'
import { acceptedTypeOf } from './uploadFileAsAsset'
import { mediaTypeOf, pickUploadStorage } from './uploadToBucket'

/** Puts a chosen file into a node that takes such files. */
export async function uploadIntoNode(nodeId: string): Promise<void> {
	const { files } = kindOfType(nodeById(nodeId)?.type ?? '')
	const file = files && (await pickFile(files.accept))
	if (!file) return
	await fillNode(nodeId, (loading) => files.load(file, loading))
}

/** Turns a node into one of the kind that takes the chosen file. */
export async function uploadAnything(nodeId: string): Promise<void> {
	const takers = nodeKinds().flatMap(({ types: [type], files }) => (type && files ? [{ type, ...files }] : []))
	const file = await pickFile(takers.map(({ accept }) => accept).join())
	if (!file) return
	const { name: label } = file
	await fillNode(nodeId, async (loading) => {
		const mimeType = (await acceptedTypeOf(file)) ?? ((await pickUploadStorage()) && mediaTypeOf(file))
		const taker = takers.find(({ accept }) => accepts(accept, label, mimeType))
		if (!taker) throw new Error(translateStored('canvas.uploadUnsupported', { name: label }))
		const fill = await taker.load(file, loading)
		return (node) => ({ type: taker.type, label, ...fill({ ...node, data: {} }) })
	})
}

/** Puts a chosen file in the place of the one that an upload node holds. */
export async function replaceUpload(nodeId: string): Promise<void> {
	const file = await pickFile('image/*,video/*,audio/*')
	if (!file) return
	const { name: fileName } = file
	await fillNode(nodeId, async (loading) => {
		const kind = mediaTypeOf(file)?.split('/')[0] as UploadKind | undefined
		if (!kind) throw new Error(translateStored('canvas.uploadUnsupported', { name: fileName }))
		const { url, source } = await storeFile(file, kind, loading)
		const cloudKeys = source && [source.storageKey]
		return (node) => withData(node, { ...NO_SOURCE, ...source, fileIds: [url], kinds: [kind], cloudKeys, fileName })
	})
}

/** Removes what the node knows about the bucket of its previous file. */
const NO_SOURCE = { storageKey: undefined, storageConfigId: undefined, urlExpiresAt: undefined }

/** Does the file fit an `accept` list such as ".pdf,image/*"? The rules are those of a file input. */
const accepts = (accept: string, name: string, mimeType = ''): boolean =>
	accept.split(',').some((pattern) => {
		if (pattern.startsWith('.')) return name.toLowerCase().endsWith(pattern)
		return pattern.endsWith('/*') ? mimeType.startsWith(pattern.slice(0, -1)) : mimeType === pattern
	})
