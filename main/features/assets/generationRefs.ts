import { isAbsolute, join, parse } from 'node:path'
import { isAssetUrl } from '#shared'
import { assetPathOf } from '../../core/assetPath'
import { assetsDir } from '../../core/paths'
import { uploadThroughIndex } from '../storage/assetIndex'
import { findBucketObject } from '../storage/findBucketObject'
import { copyStorageConfigId, openStorage, StorageConfigError } from '../storage/store'

/**
 * Returns the URLs from which a vendor can download these files from the user's buckets. Assets are copied into a
 * bucket first. The URL is `undefined` for files that are in no bucket.
 */
export async function signGenerationRefs(references: string[]): Promise<(string | undefined)[]> {
	if (references.length === 0) return []
	const configId = await usableStorageId()
	return await Promise.all(
		references.map(async (reference) => {
			const object = (await findBucketObject(reference)) ?? (configId && (await copyOf(reference, configId)))
			return object ? await object.adapter.signGetUrl(object.key) : undefined
		}),
	)
}

async function usableStorageId(): Promise<string | undefined> {
	const configId = await copyStorageConfigId()
	try {
		return configId && (await openStorage(configId)).ctx.configId
	} catch (error) {
		if (error instanceof StorageConfigError) return undefined
		throw error
	}
}

async function copyOf(reference: string, configId: string) {
	const path = isAssetUrl(reference) ? assetPathOf(reference) : isAbsolute(reference) ? reference : undefined
	if (path === undefined) return undefined
	const { name: fileId, base } = parse(path)
	return await uploadThroughIndex({ fileId, path: join(assetsDir, base), configId, mustExist: true })
}

const PATIENCE_MS = 10_000

/**
 * Returns the URLs if they are ready in time, and otherwise an empty list. Vendors also get the pictures as bytes, so a
 * missing URL is no reason to wait longer or to fail.
 */
export async function ifSoonSigned(signing: Promise<(string | undefined)[]>): Promise<(string | undefined)[]> {
	let timer: NodeJS.Timeout | undefined
	const tooLate = new Promise<[]>((resolve) => {
		timer = setTimeout(resolve, PATIENCE_MS, [])
	})
	const signed = signing.catch((error) => {
		console.error('[storage] pictures go to the vendor without an address:', error)
		return []
	})
	return await Promise.race([signed, tooLate]).finally(() => clearTimeout(timer))
}
