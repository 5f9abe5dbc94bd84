import { expect, test } from 'vitest'
import type { Board, CanvasNode, Layer } from '#shared'
import { importBoardFile } from './importBoardFile'

const layer = (id: string) => ({ id }) as Layer

test.each([
	[{ layers: [layer('theirs')] }, 'theirs'],
	[{ layers: [] }, 'own'],
	[{}, 'own'],
])('a file with %j gives the board the layer "%s"', async (file, layerId) => {
	let board: Board = { nodes: [], edges: [], layers: [layer('own')], activeLayerId: 'own' }
	const content = JSON.stringify({
		nodes: [{ id: 7, type: 'note', x: 0, width: 9 }],
		edges: [],
		...file,
		viewport: 5,
	})
	const shownId = await importBoardFile(new Blob([content]), async (change) => {
		board = change(board)
	})
	const completed = { id: '7', label: expect.any(String), y: 0, width: 9, height: expect.any(Number) }
	expect(board).toMatchObject({ nodes: [completed], layers: [{ id: layerId }], activeLayerId: 'own' })
	expect([shownId, board.viewport]).toEqual(['7', undefined])
})

test('the file of a template becomes a board with its nodes where they belong, wires included', async () => {
	let board: Board = { nodes: [{ id: 'old' } as CanvasNode], edges: [], layers: [layer('own')], activeLayerId: 'own' }
	const node = (tempId: string, relX: number) => ({ tempId, relX, type: 'note' })
	const macro = {
		id: 'm',
		name: 'Two',
		nodes: [node('a', 0), node('b', 400)],
		edges: [{ sourceTempId: 'a', targetTempId: 'b' }],
	}
	await importBoardFile(new Blob([JSON.stringify(macro)]), async (change) => {
		board = change(board)
	})
	const [a, b] = board.nodes
	expect(board.nodes).toHaveLength(2)
	expect(b!.x - a!.x).toBe(400)
	expect(board.edges).toMatchObject([{ sourceId: a!.id, targetId: b!.id }])
})
