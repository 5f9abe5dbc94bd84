/*
 * Drives the undo history with tiny boards whose nodes differ mainly in `x`, and reads back what
 * undo and redo return. Each history starts with one state, and pushes, batches and amendments
 * build on it. Many calls pass an empty board as the shown one, so that the returned nodes come
 * from the history alone. `historyStatus` is shared by all histories, so each new history or step
 * sets it again.
 */
import { expect, test, vi } from 'vitest'
import { type CanvasEdge, type CanvasNode, DEFAULT_LAYERS } from '#shared'
import { createCanvasHistory, type HistoryState } from './createCanvasHistory'
import { historyStatus } from './historyStatus'

/**
 * Nodes are named by position, so two boards with equal numbers hold equal records in different
 * objects.
 */
const board = (...xs: number[]): HistoryState => ({
	nodes: xs.map((x, i) => ({ id: `n${i}`, x, data: { prompt: 'p' } }) as unknown as CanvasNode),
	edges: [],
	layers: [],
})
const xs = (state?: HistoryState) => state?.nodes.map(({ x }) => x)

test('keeps 50 states, the shown one included', () => {
	const history = createCanvasHistory(board(0))
	for (let x = 1; x <= 60; x++) history.pushState(board(x))
	// Of the 61 states, 11 to 60 are left. The first 49 calls go from 59 down to 11, and the last
	// finds no earlier step.
	const undone = Array.from({ length: 50 }, () => xs(history.undo(board())))
	expect(undone.slice(0, 49)).toEqual(Array.from({ length: 49 }, (_, i) => [59 - i]))
	expect(undone[49]).toBeUndefined()
	expect(historyStatus.get()).toEqual({ canUndo: false, canRedo: true })
})

test('a change after undo drops what could be redone', () => {
	const history = createCanvasHistory(board(0))
	for (const x of [1, 2, 3]) history.pushState(board(x))
	history.undo(board())
	history.undo(board())
	expect(xs(history.redo(board()))).toEqual([2])
	// Replaces the undone 3, while 2 stays as the step before.
	history.pushState(board(9))
	expect(history.redo(board())).toBeUndefined()
	expect(xs(history.undo(board()))).toEqual([2])
})

test('what changes nothing is no step, and leaves what can be redone', () => {
	const history = createCanvasHistory(board(0))
	history.pushState(board(1))
	history.pushState(board(2))
	history.undo(board())
	// Equal in content to the current state, so no step is added and 2 can still be redone.
	history.pushState(board(1))
	expect(xs(history.redo(board()))).toEqual([2])
	// This push changes nothing and so opens no step for `slider`. Otherwise the next one would
	// replace the state 2, and undo would lead to 1.
	history.pushState(board(2), 'slider')
	history.pushState(board(3), 'slider')
	expect(xs(history.undo(board()))).toEqual([2])
})

test('what is written and taken away again is no step', () => {
	const history = createCanvasHistory(board(0))
	history.pushState(board(1))
	// 3 replaces 2 in the same step. The final 1 equals the state before that step, which is then
	// removed.
	for (const x of [2, 3, 1]) history.pushState(board(x), 'field')
	expect(xs(history.undo(board()))).toEqual([0])
	expect(xs(history.redo(board()))).toEqual([1])
	// Removing the step also closes it, so 3 starts a new step after 1 instead of replacing 1.
	for (const x of [2, 1, 3]) history.pushState(board(x), 'field')
	expect(xs(history.undo(board()))).toEqual([1])
})

test('nested batches become one step with the last state', () => {
	const history = createCanvasHistory(board(0))
	// An end without a beginning is ignored. If it were counted, the depth would be wrong for the
	// batches that follow.
	history.endBatch()
	history.beginBatch()
	history.beginBatch()
	for (const x of [1, 2, 3]) history.pushState(board(x))
	// Ends only the inner batch, so the last state still waits and nothing can be undone yet.
	history.endBatch()
	expect(historyStatus.get().canUndo).toBe(false)
	history.endBatch()
	expect(xs(history.undo(board()))).toEqual([0])
	expect(xs(history.redo(board()))).toEqual([3])
})

test('undo keeps the shown objects that did not change, and no one can write into the history', () => {
	const history = createCanvasHistory(board(1, 1))
	const shown = board(1, 2)
	history.pushState(shown)
	const undone = history.undo(shown)!
	expect(undone.nodes[0]).toBe(shown.nodes[0])
	expect(undone.edges).toBe(shown.edges)
	// Overwrites the returned nodes. The last undo must still give the old values, so the history
	// can't share these objects with its caller.
	for (const node of undone.nodes) Object.assign(node, { x: 7, data: {} })
	history.redo(undone)
	expect(history.undo(board())).toEqual(board(1, 1))
})

test('what is amended belongs to every step that knows the node', () => {
	const history = createCanvasHistory(board(0))
	history.pushState(board(1, 1))
	history.pushState(board(2, 2))
	// The first step has no `n1` and stays as it was. The two later steps both get the label.
	history.amendNode('n1', (node) => ({ ...node, label: 'landed' }))
	const labels = (state?: HistoryState) => state?.nodes.map((node) => node.label)
	expect(labels(history.undo(board()))).toEqual([undefined, 'landed'])
	expect(labels(history.undo(board()))).toEqual([undefined])
	history.redo(board())
	expect(labels(history.redo(board()))).toEqual([undefined, 'landed'])
})

test('a node that is added to every step comes with its wire where the node at the other end is, on its layer', () => {
	// Gives each board a layer of its own, so that the layer of a node tells which step it belongs
	// to.
	const on = (layerId: string, ...xs: number[]): HistoryState => ({
		...board(...xs),
		nodes: board(...xs).nodes.map((node) => ({ ...node, layerId })),
		layers: [{ ...DEFAULT_LAYERS[0]!, id: layerId }],
	})
	const history = createCanvasHistory(on('first'))
	history.pushState(on('second', 1))
	history.pushState(on('third', 1))
	const [song] = on('third', 5).nodes
	const wire = { id: 'w', sourceId: 'n0', targetId: 'song' } as CanvasEdge
	// The song comes from the layer `third`, but in each step it takes the layer of `n0`. The
	// first step has no `n0`, so the song gets a layer that exists there, and no wire.
	history.amendWith({ ...song!, id: 'song' }, wire)
	const drawn = (state?: HistoryState) => [
		state?.nodes.map(({ id, layerId }) => `${id} on ${layerId}`),
		state?.edges.map(({ id }) => id),
	]
	expect(drawn(history.undo(board()))).toEqual([['n0 on second', 'song on second'], ['w']])
	expect(drawn(history.undo(board()))).toEqual([['song on first'], []])
	expect(drawn(history.redo(board()))).toEqual([['n0 on second', 'song on second'], ['w']])
})

test('the status tells listeners of changes only', () => {
	// Earlier tests leave their status behind, so it is set to a known value before anyone
	// listens.
	historyStatus.set(false, false)
	const heard = vi.fn()
	const stop = historyStatus.on(heard)
	historyStatus.set(false, false)
	historyStatus.set(true, false)
	stop()
	historyStatus.set(false, false)
	// One call for the one change heard before `stop`. It has no arguments, so a listener has to
	// read the status itself.
	expect(heard).toHaveBeenCalledExactlyOnceWith()
})
