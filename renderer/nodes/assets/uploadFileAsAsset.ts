import type { ImportedAsset } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { translateStored } from '../../app/locale'

/** For files whose type the system doesn't know, or calls by another name. */
const UPLOAD_MIME_BY_EXT: Record<string, string> = {
	png: 'image/png',
	jpg: 'image/jpeg',
	jpeg: 'image/jpeg',
	webp: 'image/webp',
	mp4: 'video/mp4',
	mp3: 'audio/mpeg',
	wav: 'audio/wav',
	glb: 'model/gltf-binary',
	gltf: 'model/gltf+json',
	obj: 'model/obj',
	fbx: 'model/fbx',
}

/** Makes an asset of a picked, dropped or pasted file. Its error says what to do in the user's language. */
export async function uploadFileAsAsset(file: File): Promise<ImportedAsset> {
	const { name } = file
	const ext = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
	const accepted = await ipcClient.assets.acceptedMimeTypes.invoke()
	const mimeType = [file.type, UPLOAD_MIME_BY_EXT[ext]].find((type) => type && accepted.includes(type))
	if (!mimeType) throw new Error(translateStored('canvas.uploadUnsupported', { name }))
	// The main process copies the file by itself: a film doesn't fit into a message.
	const filePath = await globalThis.pageBridge?.fileUtils.getPathForFile(file)
	if (filePath) return await ipcClient.assets.ingestPath.invoke({ filePath, mimeType, name })
	const bytes = new Uint8Array(await file.arrayBuffer())
	return await ipcClient.assets.upload.invoke({ bytes, mimeType, name })
}
