import { basename, parse } from 'node:path'
import { mimeForName } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { hashFile } from '../../core/hashFile'
import { readJsonValue, replaceJsonFile } from '../../core/jsonFile'
import { assetIndexFile } from '../../core/paths'
import { formerPlaces } from './formerPlaces'
import { loadToFile } from './loadToFile'
import { identityOf, isSameBucket } from './storagePort'
import { listStorageConfigs, type OpenStorage, openStorage } from './store'

/**
 * The copies of assets in buckets. `byFileId` has the hash of an asset's content, and `bySha` the copies with this
 * hash.
 */
interface AssetIndex {
	/**
	 * The keys are `<configId>:<sha256>`. `place` identifies the bucket, because the user may enter another one in the
	 * configuration.
	 */
	bySha: Record<string, { key: string; uploadedAt: string; place?: string }>
	byFileId: Record<string, { sha256: string; ext: string }>
}

export interface CloudCopy extends OpenStorage {
	key: string
}

const COPIES_FOLDER = '_gen-assets/'

/** Whether the key belongs to the app's copy of an asset. These copies aren't shown among the bucket's files. */
export const isWriteThroughKey = (rootPrefix: string, key: string): boolean =>
	key.startsWith(rootPrefix + COPIES_FOLDER)

/** The key of an asset's copy. It contains the hash, so assets with the same content and extension share one copy. */
const writeThroughKey = (rootPrefix: string, sha256: string, ext: string): string =>
	`${rootPrefix}${COPIES_FOLDER}${sha256}${ext && `.${ext}`}`

async function readIndex(): Promise<AssetIndex> {
	const stored = (await readJsonValue(assetIndexFile)) as Partial<AssetIndex> | null
	const recordOf = <Entry>(value: Record<string, Entry> | undefined) =>
		typeof value === 'object' && value ? value : {}
	return { bySha: recordOf(stored?.bySha), byFileId: recordOf(stored?.byFileId) }
}

interface Known {
	fileId: string
	sha256: string
	ext: string
	/** The entry to add to `bySha`, if there is a new one. */
	inBucket?: AssetIndex['bySha']
}

const remember = ({ fileId, sha256, ext, inBucket }: Known): Promise<void> =>
	queueFileTask(assetIndexFile, async () => {
		const { bySha, byFileId } = await readIndex()
		await replaceJsonFile(assetIndexFile, {
			bySha: { ...bySha, ...inBucket },
			byFileId: { ...byFileId, [fileId]: { sha256, ext } },
		})
	})

/** The copies that are being made. Requests for the same copy share one upload. */
const underWay = new Map<string, Promise<CloudCopy>>()

interface CopyRequest {
	fileId: string
	path: string
	configId?: string
	/** A vendor will download the copy, so the app checks that the user hasn't deleted it from the bucket. */
	mustExist?: boolean
}

/**
 * Copies the asset into the bucket, unless the copy is there already. A copy that the index knows costs no request,
 * unless `mustExist` is set.
 */
export async function uploadThroughIndex({ configId, ...request }: CopyRequest): Promise<CloudCopy> {
	const storage = await openStorage(configId)
	const name = `${storage.ctx.configId} ${request.path}`
	const copy = underWay.get(name) ?? copyAsset(request, storage).finally(() => underWay.delete(name))
	underWay.set(name, copy)
	return await copy
}

async function copyAsset({ fileId, path, mustExist }: CopyRequest, storage: OpenStorage): Promise<CloudCopy> {
	const { adapter, ctx } = storage
	const index = await readIndex()
	const known = index.byFileId[fileId]
	// A stored hash stays valid, because the app never changes an asset's file.
	const sha256 = known?.sha256 ?? (await hashFile(path))
	const ext = parse(path).ext.slice(1).toLowerCase()
	const copy = { ...storage, key: writeThroughKey(ctx.rootPrefix, sha256, ext) }
	const entryName = `${ctx.configId}:${sha256}`
	const entry = index.bySha[entryName]
	if (!mustExist && entry?.key === copy.key && entry.place === identityOf(ctx)) {
		if (!known) await remember({ fileId, sha256, ext })
		return copy
	}
	await adapter
		.headObject(copy.key)
		.catch(() => adapter.putFile(path, copy.key, { contentType: mimeForName(basename(path)) }))
	const uploaded = { key: copy.key, uploadedAt: new Date().toISOString(), place: identityOf(ctx) }
	await remember({ fileId, sha256, ext, inBucket: { [entryName]: uploaded } })
	return copy
}

const comingBack = new Map<string, Promise<boolean>>()

/** Restores a lost asset from its copy in one of the user's buckets. Resolves to `false` if that isn't possible. */
export function fetchBackFromCloud(fileId: string, path: string): Promise<boolean> {
	const coming = comingBack.get(path) ?? fetchBack(fileId, path).finally(() => comingBack.delete(path))
	comingBack.set(path, coming)
	return coming
}

async function fetchBack(fileId: string, path: string): Promise<boolean> {
	const { bySha, byFileId } = await readIndex()
	const places = await formerPlaces()
	const configs = (await listStorageConfigs()).toSorted((a, b) => Number(b.isDefault) - Number(a.isDefault))
	for (const config of configs) {
		const { id } = config
		const copy = bySha[`${id}:${byFileId[fileId]?.sha256}`]
		// The copy may lie in a bucket that the configuration had before.
		const known = [config, ...places.filter(({ configId }) => configId === id)]
		const place = copy && known.find((place) => identityOf(place) === copy.place)
		if (!place) continue
		try {
			const { adapter } = await openStorage(id, isSameBucket(place, config) ? undefined : place)
			await loadToFile(await adapter.signGetUrl(copy.key, { bypassCdn: true }), path)
			return true
		} catch (error) {
			console.error(`[assets] ${fileId} could not be restored from its cloud copy:`, error)
		}
	}
	return false
}
