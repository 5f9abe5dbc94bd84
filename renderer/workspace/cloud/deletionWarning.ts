import type { BucketFile, BucketFolder } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { translateStored } from '../../core/locale'

type Entry = BucketFile | BucketFolder

export const keyOf = (entry: Entry): string => ('key' in entry ? entry.key : entry.prefix)

/**
 * Returns a warning if canvases show some of the files, or if the app has no other copy of them. For the files in a
 * deleted folder, copies aren't looked for.
 */
export async function deletionWarning(doomed: readonly Entry[], configId: string | null): Promise<string | undefined> {
	const [nodes, copies] = await Promise.all([
		ipcClient.storage.nodesShowing.invoke({ configId: configId ?? undefined }).catch(() => []),
		localCopies().catch(() => undefined),
	])
	const shown = [...new Set(nodes.flatMap(({ keys }) => keys))].filter((key) =>
		doomed.some((entry) => ('key' in entry ? entry.key === key : key.startsWith(entry.prefix))),
	)
	const files = doomed.filter((entry) => 'key' in entry)
	const only = copies ? files.filter((file) => !copies(file)) : []
	const isOne = files.length === 1 && doomed.length === 1
	const lines = [
		shown.length > 0 &&
			(isOne
				? translateStored('cloudTab.confirm.isShown')
				: translateStored('cloudTab.confirm.shown', { count: shown.length })),
		only.length > 0 &&
			(isOne
				? translateStored('cloudTab.confirm.isOnlyCopy')
				: translateStored('cloudTab.confirm.onlyCopies', { count: only.length })),
	]
	return lines.filter(Boolean).join('\n') || undefined
}

/**
 * Returns a function that guesses by name and size whether the app has a copy of a file in a bucket. An uploaded file
 * has the name of the copy, or that name with a suffix if it was taken in the bucket.
 */
async function localCopies() {
	const assets = await ipcClient.storage.listLocalAssets.invoke()
	const stemOf = (name: string) => name.replace(/\.\w+$/, '')
	return ({ name, size }: BucketFile) =>
		assets.some((asset) => asset.size === size && name.startsWith(stemOf(asset.name)))
}
