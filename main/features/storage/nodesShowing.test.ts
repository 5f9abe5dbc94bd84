/*
 * Writes boards to disk and checks which of their nodes `nodesShowing` links to a bucket, with
 * which keys, and whether they depend on its configuration. Nodes are matched by the configuration
 * they name and by the addresses they hold, so the cases vary these two independently.
 */
import { expect, test } from 'vitest'
import type { CanvasNode, NodeData } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { writeBoardFile } from '../canvas/store'
import { nodesShowing } from './nodesShowing'
import { upsertStorageConfig } from './store'

function write(canvasId: string, ...datas: NodeData[]) {
	const place = { type: 'image', label: '', x: 0, y: 0, width: 1, height: 1, layerId: '' }
	const nodes = datas.map((data, index): CanvasNode => ({ ...place, id: `${index}`, data }))
	return writeBoardFile({ nodes, edges: [], layers: [] }, canvasId)
}

test('nodes of all canvases show the files of a bucket, also if it was removed and added again since', async () => {
	const { id, adapter } = await openBucket('oss')
	const { id: other, adapter: otherAdapter } = await openBucket('cos')
	const imageUrl = await adapter.signGetUrl('gone.png')
	const otherUrl = await otherAdapter.signGetUrl('gone.png')
	await write('a', { storageKey: 'own.png', storageConfigId: id, fileIds: ['older.png'] }, { storageKey: 'none.png' })
	const gone = { storageKey: 'gone.png', storageConfigId: 'gone' }
	const lasting = { storageKey: 'cdn.png', storageConfigId: id, urlExpiresAt: null }
	const elsewhere = { storageKey: 'elsewhere.png', storageConfigId: other }
	// The first node's address leads to this bucket, so it needs the storage although its
	// configuration is gone. The second one's leads elsewhere, so only its key counts. `elsewhere`
	// names another existing configuration and `{}` has no key: neither is listed.
	await write('b', { ...gone, imageUrl }, { ...gone, imageUrl: otherUrl }, lasting, elsewhere, {})
	const shown = (await nodesShowing(id)).map(({ keys, needsStorage }) => `${keys} ${needsStorage}`)
	expect(shown.sort()).toEqual([
		'cdn.png false',
		'gone.png false',
		'gone.png true',
		'none.png false',
		'own.png,older.png true',
	])
})

test('a node shows its file in every storage of the bucket, also once the root folder was changed', async () => {
	const { bucket, id, adapter } = await openBucket('oss', { rootPrefix: 'film' })
	await write('c', { storageKey: 'cat.png', storageConfigId: id, imageUrl: await adapter.signGetUrl('film/cat.png') })
	const { id: whole } = await upsertStorageConfig(bucket.config)
	await upsertStorageConfig({ id, kind: 'oss', rootPrefix: '' })
	// For `whole` the node belongs to another configuration, so only its address yields a key. For
	// `id` the outdated `cat.png` is returned as well, which `toContain` allows.
	for (const shownIn of [whole, id])
		expect((await nodesShowing(shownIn)).flatMap(({ keys }) => keys)).toContain('film/cat.png')
})
