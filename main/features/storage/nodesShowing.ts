import { textOf, textsOf } from '#shared'
import { canvasesOnDisk, readBoardFile } from '../canvas/store'
import { keyInRoot, leadsTo, openBuckets } from './findBucketObject'
import { defaultStorageConfigId, listStorageConfigs } from './store'

interface ShowingNode {
	/** The keys of the files, without the root folder. */
	keys: string[]
	/** The node will stop showing its files if the user removes the configuration of the bucket. */
	needsStorage: boolean
}

/**
 * The nodes on all canvases that may show files of this bucket. Nodes that name no configuration, or one that was
 * removed, count too, because the user may have added the bucket again.
 */
export async function nodesShowing(configId?: string): Promise<ShowingNode[]> {
	const id = configId ?? (await defaultStorageConfigId())
	const others = new Set((await listStorageConfigs()).map((config) => config.id).filter((other) => other !== id))
	const bucket = (await openBuckets()).find(({ ctx }) => ctx.configId === id)
	const nodes: ShowingNode[] = []
	// One board after another, because they may be large.
	for (const canvas of await canvasesOnDisk()) {
		const board = await readBoardFile(canvas.id)
		for (const { data = {} } of board?.nodes ?? []) {
			const key = textOf(data.storageKey)
			if (!key) continue
			const addresses = textsOf(Object.values(data).flat()).filter(
				(text) => /^https?:/i.test(text) && URL.canParse(text),
			)
			const isOfOther = others.has(String(data.storageConfigId))
			// Both the stored keys and those in the addresses count. The former are outdated if the root folder was changed,
			// and the latter if the endpoint was.
			const stored = isOfOther ? [] : [key, ...textsOf(data.fileIds)]
			const found = addresses.flatMap((address) => (bucket && keyInRoot(bucket, address)) ?? [])
			const keys = [...new Set([...stored, ...found])]
			const isOwn = data.storageConfigId === id || addresses.some((address) => bucket && leadsTo(bucket, address))
			// Addresses of a CDN never expire.
			const needsStorage = isOwn && !isOfOther && data.urlExpiresAt !== null
			if (needsStorage || keys.length > 0) nodes.push({ keys, needsStorage })
		}
	}
	return nodes
}
