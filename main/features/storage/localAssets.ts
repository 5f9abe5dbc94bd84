import { lstat, readdir } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type LocalAsset, mimeCategory, mimeForName, type QueuedUploads, uniqueName } from '#shared'
import { assetUrlOf } from '../../core/assetPath'
import { assetsDir } from '../../core/paths'
import { UNFINISHED } from '../../core/writeWhole'
import { takenNamesIn } from './takenNamesIn'
import { enqueueUploads } from './uploads'

/** The files of the assets folder, the newest first. */
export async function listLocalAssets(): Promise<LocalAsset[]> {
	const names = await readdir(assetsDir).catch(() => [])
	const assets = await Promise.all(
		names.filter((name) => !name.startsWith('.') && !name.endsWith(UNFINISHED)).map(readLocalAsset),
	)
	return assets.flatMap((asset) => asset ?? []).sort((a, b) => (a.mtime < b.mtime ? 1 : -1))
}

async function readLocalAsset(name: string): Promise<LocalAsset | undefined> {
	const path = join(assetsDir, name)
	const file = await lstat(path).catch(() => undefined)
	if (!file?.isFile()) return undefined
	const mime = mimeForName(name)
	return {
		name,
		size: file.size,
		mtime: file.mtime.toISOString(),
		mime,
		category: mimeCategory(mime),
		assetUrl: assetUrlOf(path),
	}
}

interface LocalUploadRequest {
	configId?: string
	prefix: string
	/** All assets if `names` is empty. */
	names?: string[]
}

/**
 * Queues assets of this computer for a folder of the bucket. An asset gets a suffix if `takenNamesIn` finds its name
 * there.
 */
export async function uploadLocalAssets({ configId, prefix, names = [] }: LocalUploadRequest): Promise<QueuedUploads> {
	const wanted = new Set(names.map((name) => basename(name)))
	const assets = (await listLocalAssets()).filter(({ name }) => wanted.size === 0 || wanted.has(name))
	if (assets.length === 0) return { batchId: '', uploads: [], skipped: [] }
	const taken = await takenNamesIn(configId, prefix)
	const items = assets.map(({ name }) => {
		const free = uniqueName(name, taken, fnv1a6(name))
		taken.add(free)
		return { localPath: join(assetsDir, name), name: free }
	})
	return await enqueueUploads({ configId, prefix, items })
}

/**
 * A short hash of a name, used as its suffix. A name always gets the same suffix, so that uploading an asset again and
 * again doesn't add a copy each time.
 */
function fnv1a6(text: string): string {
	let hash = 2166136261
	for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619)
	return (hash >>> 0).toString(16).padStart(8, '0').slice(0, 6)
}
