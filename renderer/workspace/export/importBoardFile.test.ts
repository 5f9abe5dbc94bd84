import { expect, test } from 'vitest'
import type { Board, Layer } from '#shared'
import { importBoardFile } from './importBoardFile'

const layer = (id: string) => ({ id }) as Layer

test.each([
	[{ layers: [layer('theirs')] }, 'theirs'],
	[{ layers: [] }, 'own'],
	[{}, 'own'],
])('a file with %j gives the board the layer "%s"', async (file, layerId) => {
	let board: Board = { nodes: [], edges: [], layers: [layer('own')], activeLayerId: 'own' }
	const content = JSON.stringify({
		nodes: [{ id: 'n', x: 0, y: 0, width: 9, height: 9 }],
		edges: [],
		...file,
		viewport: 5,
	})
	const shownId = await importBoardFile(new Blob([content]), async (change) => {
		board = change(board)
	})
	expect(board).toMatchObject({ nodes: [{ id: 'n' }], layers: [{ id: layerId }], activeLayerId: 'own' })
	expect([shownId, board.viewport]).toEqual(['n', undefined])
})
