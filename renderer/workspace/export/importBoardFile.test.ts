/*
 * Checks that `importBoardFile` turns board files and template files into a usable board. Each
 * test keeps the board in a local variable and passes a `change` function that applies the update
 * to it, in place of the shared board of a window. The only page call that is answered is the
 * search for ids on other canvases.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Board, CanvasNode, Layer } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { changePrompt } from '../../nodes/overlay/promptState'
import { importBoardFile } from './importBoardFile'

const layer = (id: string) => ({ id }) as Layer

// Acts as if another canvas already had a node with the id 'copied', and no other id were in use.
beforeEach(() => {
	answerPages({ canvas: { findIdsElsewhere: ({ nodeIds }) => nodeIds.filter((id) => id === 'copied') } })
})

// A file's layers count only if there is at least one. An empty list and a missing one both leave
// the board its own layer.
test.each([
	[{ layers: [layer('theirs')] }, 'theirs'],
	[{ layers: [] }, 'own'],
	[{}, 'own'],
])('a file with %j gives the board the layer "%s"', async (file, layerId) => {
	let board: Board = { nodes: [], edges: [], layers: [layer('own')], activeLayerId: 'own' }
	// Deliberately incomplete: the id is a number, and label, y and height are absent. The import
	// has to fill these in and turn 7 into '7'. The viewport of the file must not reach the board.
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
	// The old node has to be gone afterwards, since a template also replaces the board and isn't
	// added to it.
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
	// Only the distance is checked, as the place of the whole group is up to `placeMacro`: relX 0
	// and 400 must stay 400 apart.
	expect(b!.x - a!.x).toBe(400)
	expect(board.edges).toMatchObject([{ sourceId: a!.id, targetId: b!.id }])
})

test('a node of another canvas or with an unsent prompt is not taken for the one of the file', async () => {
	// Leaves an unsent prompt under an id that the file uses too. A node that kept this id would
	// show that prompt instead of its own.
	changePrompt('drafted', { draft: 'at dusk' })
	const node = (id: string, parentId?: string) => ({ id, parentId, type: 'note' })
	// Covers both reasons for a new id and one node with neither. 'drafted' also lies inside
	// 'copied', so its parent id has to follow the renaming, as do both edges.
	const nodes = [node('own'), node('copied'), node('drafted', 'copied')]
	const edges = [
		{ sourceId: 'copied', targetId: 'own' },
		{ sourceId: 'own', targetId: 'drafted' },
	]
	let board: Board = { nodes: [], edges: [], layers: [layer('own')] }
	await importBoardFile(new Blob([JSON.stringify({ nodes, edges })]), async (change) => {
		board = change(board)
	})
	const [own, copied, drafted] = board.nodes.map(({ id }) => id)
	expect(own).toBe('own')
	expect(['copied', 'drafted']).not.toContain(copied)
	expect(['copied', 'drafted']).not.toContain(drafted)
	expect(board.nodes[2]!.parentId).toBe(copied)
	expect(board.edges).toMatchObject([
		{ sourceId: copied, targetId: own },
		{ sourceId: own, targetId: drafted },
	])
})
