import type { BucketFile, BucketFolder } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'

type Entry = BucketFile | BucketFolder

export const keyOf = (entry: Entry): string => ('key' in entry ? entry.key : entry.prefix)

/** What people should know before they delete that; nothing when it leaves no gap. */
export async function whatIsLost(doomed: readonly Entry[], configId: string | null): Promise<string | undefined> {
	const [onBoard, copies] = await Promise.all([
		keysOnBoard(configId).catch(() => []),
		localCopies().catch(() => undefined),
	])
	const shown = onBoard.filter((key) =>
		doomed.some((entry) => ('key' in entry ? entry.key === key : key.startsWith(entry.prefix))),
	)
	const files = doomed.filter((entry) => 'key' in entry)
	const only = copies ? files.filter((file) => !copies(file)) : []
	const isOne = files.length === 1 && doomed.length === 1
	const lines = [
		shown.length > 0 &&
			(isOne
				? translateStored('cloudTab.confirm.isOnBoard')
				: translateStored('cloudTab.confirm.onBoard', { count: shown.length })),
		only.length > 0 &&
			(isOne
				? translateStored('cloudTab.confirm.isOnlyCopy')
				: translateStored('cloudTab.confirm.onlyCopies', { count: only.length })),
	]
	return lines.filter(Boolean).join('\n') || undefined
}

/** The files of the bucket that the open canvas shows, wherever this window is. Others may have files of the same keys. */
async function keysOnBoard(configId: string | null): Promise<string[]> {
	const board = await ipcClient.canvas.load.invoke({})
	const keys = (board?.nodes ?? []).flatMap(({ data }) =>
		data?.storageKey && (data.storageConfigId ?? configId) === configId ? [data.storageKey, data.fileIds].flat() : [],
	)
	return [...new Set(keys)].filter((key) => typeof key === 'string')
}

/** Assets keep their name in a bucket, or the beginning of it. */
async function localCopies() {
	const assets = await ipcClient.storage.listLocalAssets.invoke()
	const stemOf = (name: string) => name.replace(/\.\w+$/, '')
	return ({ name, size }: BucketFile) =>
		assets.some((asset) => asset.size === size && name.startsWith(stemOf(asset.name)))
}
