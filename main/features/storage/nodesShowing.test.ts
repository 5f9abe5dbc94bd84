import { expect, test } from 'vitest'
import type { CanvasNode, NodeData } from '#shared'
import { openBucket } from '../../../tests/app/buckets/openBucket'
import { writeBoardFile } from '../canvas/store'
import { nodesShowing } from './nodesShowing'

test('nodes of all canvases show the files of a bucket, also if it was removed and added again since', async () => {
	const { id, adapter } = await openBucket('oss')
	const { id: other, adapter: otherAdapter } = await openBucket('cos')
	const imageUrl = await adapter.signGetUrl('gone.png')
	const otherUrl = await otherAdapter.signGetUrl('gone.png')
	const place = { type: 'image', label: '', x: 0, y: 0, width: 1, height: 1, layerId: '' }
	const write = (canvasId: string, ...datas: NodeData[]) => {
		const nodes = datas.map((data, index): CanvasNode => ({ ...place, id: `${index}`, data }))
		return writeBoardFile({ nodes, edges: [], layers: [] }, canvasId)
	}
	await write('a', { storageKey: 'own.png', storageConfigId: id, fileIds: ['older.png'] }, { storageKey: 'none.png' })
	const gone = { storageKey: 'gone.png', storageConfigId: 'gone' }
	const lasting = { storageKey: 'cdn.png', storageConfigId: id, urlExpiresAt: null }
	const elsewhere = { storageKey: 'elsewhere.png', storageConfigId: other }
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
