import type { ImportedAsset } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'

/** The types of files by their extension, in case the system doesn't know the type or has another name for it. */
const UPLOAD_MIME_BY_EXT: Record<string, string> = {
	png: 'image/png',
	jpg: 'image/jpeg',
	jpeg: 'image/jpeg',
	webp: 'image/webp',
	mp4: 'video/mp4',
	// These two formats are nearly the same as MP4.
	mov: 'video/mp4',
	m4v: 'video/mp4',
	mp3: 'audio/mpeg',
	wav: 'audio/wav',
	glb: 'model/gltf-binary',
	gltf: 'model/gltf+json',
	obj: 'model/obj',
	fbx: 'model/fbx',
}

/**
 * Stores a chosen file as an asset. Throws if the app can't use files of this type. Callers that know the file's type
 * better than the system pass it as `knownType`.
 */
export async function uploadFileAsAsset(file: File, knownType?: string): Promise<ImportedAsset> {
	const { name } = file
	const mimeType = knownType ?? (await acceptedTypeOf(file))
	if (!mimeType) throw new Error(translateStored('canvas.uploadUnsupported', { name }))
	// The main process copies the file from its path, because a long film doesn't fit into a message.
	const filePath = await globalThis.pageBridge?.fileUtils.getPathForFile(file)
	if (filePath) return await ipcClient.assets.ingestPath.invoke({ filePath, mimeType, name })
	const bytes = new Uint8Array(await file.arrayBuffer())
	return await ipcClient.assets.upload.invoke({ bytes, mimeType, name })
}

/** The type to store the file as, or `undefined` if the app can't use files of this type. */
export async function acceptedTypeOf(file: File): Promise<string | undefined> {
	if (await holdsHeic(file)) return undefined
	const { name, type } = file
	const ext = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
	const accepted = await ipcClient.assets.acceptedMimeTypes.invoke()
	return [type, UPLOAD_MIME_BY_EXT[ext]].find((candidate) => candidate && accepted.includes(candidate))
}

/** Whether the file is a HEIC photo, even if the user has renamed it to ".jpg". */
export const holdsHeic = async (file: File): Promise<boolean> =>
	/^ftyp(hei[cx]|mif1)/.test(await file.slice(4, 12).text())
