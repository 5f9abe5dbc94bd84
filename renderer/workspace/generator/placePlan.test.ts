// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { Board, PlannedOp } from '#shared'
import { placePlan } from './placePlan'

/**
 * The fill colour has no effect on what the test checks; only `id` and `visible` differ between
 * its two layers.
 */
const layer = (id: string, visible: boolean) => ({ id, name: id, visible, locked: false, color: '#fff' })
/** Makes a plan. Its nodes always have the same places. */
const plan = (name: string): PlannedOp[] => [
	{ op: 'add_node', id: `${name}1`, node: { type: 'video', label: 'One', x: 120, y: 120, width: 240, height: 130 } },
	{ op: 'add_node', id: `${name}2`, node: { type: 'audio', label: 'Two', x: 420, y: 120, width: 240, height: 130 } },
	{ op: 'add_node', id: `${name}3`, node: { type: 'audio', label: 'Three', x: 120, y: 340, width: 240, height: 130 } },
	{ op: 'add_edge', id: `${name}e`, sourceId: `${name}1`, targetId: `${name}2` },
]

test('plans stand below each other on a layer that is shown, and none of their shots covers another', () => {
	// The hidden layer comes first, so the expected `shown` proves that visibility picks the
	// layer, not its position in the list.
	const empty: Board = { nodes: [], edges: [], layers: [layer('hidden', false), layer('shown', true)] }
	// The second plan has the same places as the first, so it has to move away from nodes that are
	// already there.
	const { board, addedIds } = placePlan(placePlan(empty, plan('a')).board, plan('b'))
	// The video node loses its planned height of 130 and gets 320, so the second row moves from
	// 340 to 120 + 320 + 60 = 500. The second plan starts at 730 and keeps that distance of 380
	// between its rows, which gives 1110.
	expect(board.nodes.map(({ id, x, y, height, layerId }) => [id, x, y, height, layerId])).toEqual([
		['a1', 120, 120, 320, 'shown'],
		['a2', 420, 120, 130, 'shown'],
		['a3', 120, 500, 130, 'shown'],
		['b1', 120, 730, 320, 'shown'],
		['b2', 420, 730, 130, 'shown'],
		['b3', 120, 1110, 130, 'shown'],
	])
	// Both plans keep their edge, but `addedIds` names just the nodes of the second call.
	expect([board.edges.length, addedIds]).toEqual([2, ['b1', 'b2', 'b3']])
})
