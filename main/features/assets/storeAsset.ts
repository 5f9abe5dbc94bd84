import { constants } from 'node:fs'
import { copyFile, mkdir, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type ImportedAsset, newUuid } from '#shared'
import { assetUrlOf } from '../../core/assetPath'
import { assetsDir } from '../../core/paths'
import { renameWhenFree } from '../../core/renameWhenFree'
import { copyToCloud } from '../storage/copyToCloud'
import { assetExtOf } from './assetTypes'

export { assetUrlOf }

/** A file that was just stored, with its bytes still at hand. */
export class StoredAsset {
	readonly assetUrl: string
	readonly #bytes: Uint8Array

	constructor(
		readonly fileId: string,
		readonly path: string,
		readonly mimeType: string,
		bytes: Uint8Array,
	) {
		this.assetUrl = assetUrlOf(path)
		this.#bytes = bytes
	}

	/** A getter, so that the data URL is built only when needed, and never stored. It is a third larger than the file. */
	get dataUrl(): string {
		const { buffer, byteOffset, byteLength } = this.#bytes
		return `data:${this.mimeType};base64,${Buffer.from(buffer, byteOffset, byteLength).toString('base64')}`
	}
}

export async function storeGeneratedAsset(bytes: Uint8Array, mimeType: string): Promise<StoredAsset> {
	const { fileId, path } = await createAsset(mimeType, (path) => writeFile(path, bytes, { flush: true }))
	return new StoredAsset(fileId, path, mimeType, bytes)
}

export async function storeUploadedAsset(upload: {
	bytes: Uint8Array
	mimeType: string
	name?: string
}): Promise<ImportedAsset> {
	const { fileId, assetUrl, path, mimeType } = await storeGeneratedAsset(upload.bytes, upload.mimeType)
	return { fileId, assetUrl, path, mimeType, sizeBytes: upload.bytes.byteLength }
}

/** Copies a file into the assets. The file isn't read into the memory, because films may be larger than that. */
export async function ingestAssetFile({
	filePath,
	mimeType,
}: {
	filePath: string
	mimeType: string
	name?: string
}): Promise<ImportedAsset> {
	// Copying a device or a pipe might never end.
	if (!(await stat(filePath)).isFile()) throw new Error(`Not a file: ${filePath}`)
	const { fileId, path } = await createAsset(mimeType, (path) => copyFile(filePath, path, constants.COPYFILE_FICLONE))
	return { fileId, assetUrl: assetUrlOf(path), path, mimeType, sizeBytes: (await stat(path)).size }
}

export interface AssetFile {
	fileId: string
	path: string
	assetUrl: string
}

/** Moves a file into the assets, so that it is gone from its old place. */
export async function moveIntoAssets(file: string, mimeType: string, signal?: AbortSignal): Promise<AssetFile> {
	const { fileId, path } = await createAsset(mimeType, async (path) => {
		await moveFile(file, path)
		signal?.throwIfAborted()
	})
	return { fileId, path, assetUrl: assetUrlOf(path) }
}

async function moveFile(from: string, to: string): Promise<void> {
	try {
		await renameWhenFree(from, to)
	} catch (error) {
		if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
		await copyFile(from, to)
		await rm(from)
	}
}

async function createAsset(mimeType: string, write: (path: string) => Promise<void>) {
	await mkdir(assetsDir, { recursive: true, mode: 0o700 })
	const fileId = newUuid()
	const path = join(assetsDir, `${fileId}.${assetExtOf(mimeType)}`)
	try {
		await write(path)
	} catch (error) {
		await rm(path, { force: true })
		throw error
	}
	await copyToCloud(fileId, path)
	return { fileId, path }
}
