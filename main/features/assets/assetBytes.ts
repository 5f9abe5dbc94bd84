import { access, open, readFile, writeFile } from 'node:fs/promises'
import { basename, extname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { Failure, isAssetUrl, newUuid, reason } from '#shared'
import { assetPathOf } from '../../core/assetPath'
import { assetsDir } from '../../core/paths'
import { withTempDir } from '../../core/withTempDir'
import { type BucketObject, findBucketObject } from '../storage/findBucketObject'
import { loadToFile } from '../storage/loadToFile'
import { restoreIfLost } from './restoreIfLost'

export interface AssetBytes {
	bytes: Uint8Array
	mimeType: string
}

/** Reads a data URL, an asset URL, an absolute path in the assets folder, or an address in one of the user's buckets. */
export async function resolveAssetBytes(reference: string): Promise<AssetBytes> {
	if (reference.startsWith('data:')) return decodeDataUrl(reference)
	const object = await findBucketObject(reference)
	const bytes = object
		? await withTempDir('vellora-bucket-', async (folder) => readFile(await loadObject(object, folder)))
		: await readFile(await assetFileOf(reference))
	return { bytes, mimeType: sniffMimeType(bytes) }
}

/**
 * Like `resolveAssetBytes`, but returns the path of a file, because the content may be too large for the memory. An
 * asset's own file is returned, so don't change it. Data URLs and files in buckets are written into `folder`.
 */
export async function resolveAssetFile(reference: string, folder: string): Promise<string> {
	if (!reference.startsWith('data:')) {
		const object = await findBucketObject(reference)
		if (object) return await loadObject(object, folder)
		return await assetFileOf(reference)
	}
	const path = join(folder, newUuid())
	await writeFile(path, decodeDataUrl(reference).bytes)
	return path
}

async function loadObject({ adapter, key }: BucketObject, folder: string): Promise<string> {
	const path = join(folder, `${newUuid()}${extname(key)}`)
	await loadToFile(await adapter.signGetUrl(key, { bypassCdn: true }), path)
	return path
}

async function assetFileOf(reference: string): Promise<string> {
	const isUrl = isAssetUrl(reference)
	if (!isUrl && !isAbsolute(reference)) throw new Failure(reason('assetUnreadable', { url: reference.slice(0, 80) }))
	const path = isUrl ? assetPathOf(reference) : reference
	if (path === undefined || !isInsideAssetsDir(path)) {
		throw new Error(
			`Asset path escapes the assets directory (${path ?? reference}); only files under userData/assets are readable`,
		)
	}
	await restoreIfLost(path)
	await access(path).catch((cause) => {
		throw cause.code === 'ENOENT' ? new Failure(reason('assetGone', { file: basename(path) }), { cause }) : cause
	})
	return path
}

function isInsideAssetsDir(path: string): boolean {
	const inside = relative(resolve(assetsDir), resolve(path))
	return inside !== '..' && !inside.startsWith(`..${sep}`) && !isAbsolute(inside)
}

function decodeDataUrl(url: string): AssetBytes {
	const [head, declaredType, isBase64] = /^data:([^;,]*)(;base64)?,/.exec(url) ?? []
	if (head === undefined) throw new Error('Malformed data: URL')
	const payload = url.slice(head.length)
	const bytes = isBase64 ? Buffer.from(payload, 'base64') : Buffer.from(decodeURIComponent(payload))
	return { bytes, mimeType: declaredType || sniffMimeType(bytes) }
}

/** What a file's first 12 bytes look like, one character a byte. */
const SIGNATURES: [RegExp, string][] = [
	[/^\xff\xd8\xff/, 'image/jpeg'],
	[/^\x89PNG.{4}/s, 'image/png'],
	[/^RIFF.{4}WEBP/s, 'image/webp'],
	[/^.{4}ftypM4A /s, 'audio/mp4'],
	[/^.{4}ftyp.{4}/s, 'video/mp4'],
	[/^RIFF.{4}WAVE/s, 'audio/wav'],
	[/^(\xff[\xfb\xf3\xf2]|ID3)/, 'audio/mpeg'],
	[/^glTF/, 'model/gltf-binary'],
]

/** `application/octet-stream` for every type that is not listed above. */
export function sniffMimeType(bytes: Uint8Array): string {
	const head = String.fromCharCode(...bytes.subarray(0, 12))
	return SIGNATURES.find(([signature]) => signature.test(head))?.[1] ?? 'application/octet-stream'
}

/** The MIME type of a file. Only the file's first bytes are read. */
export async function sniffFile(path: string): Promise<string> {
	const file = await open(path)
	try {
		const { buffer, bytesRead } = await file.read(Buffer.alloc(12), 0, 12)
		return sniffMimeType(buffer.subarray(0, bytesRead))
	} finally {
		await file.close()
	}
}
