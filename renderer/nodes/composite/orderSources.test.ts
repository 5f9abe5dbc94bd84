/*
 * Checks that reordering clips only moves their own wires into the composite, as a single undo
 * step.
 */
import { expect, test } from 'vitest'
import type { CanvasEdge } from '#shared'
import { setBoard, useCanvas } from '../../canvas/store'
import { restartHistory, stepBack } from '../../canvas/workspace/steps'
import { orderSources } from './orderSources'

test('clips change places in one step; a clip that is still being made keeps its own, and so do the wires of others', () => {
	const wires = ['a>film', 'a>other', 'coming>film', 'b>film', 'c>film']
	const edges = wires.map((id) => {
		const [sourceId, targetId] = id.split('>')
		return { id, sourceId, targetId } as CanvasEdge
	})
	setBoard({ edges })
	restartHistory()
	const order = () => useCanvas.getState().edges.map(({ id }) => id)
	// The wires of a, b and c hold places 0, 3 and 4, which now go to c, a and b. Node b gives two
	// assets, and its first one counts.
	orderSources('film', ['up:c:0', 'up:a:0', 'up:b:0', 'up:b:1'])
	expect(order()).toEqual(['c>film', 'a>other', 'coming>film', 'a>film', 'b>film'])
	stepBack()
	expect(order()).toEqual(wires)
})
