// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { type CanvasNode, DEFAULT_LAYERS } from '#shared'
import { setBoard, setSelectedNodeIds, updateNode, useCanvas } from '../store'
import { useWorkspaceEvents } from './useWorkspaceEvents'

/**
 * Builds a node with the fields that a board needs; `more` comes last, so a case can override any
 * of them.
 */
const node = (id: string, more: Partial<CanvasNode> = {}): CanvasNode => {
	return { id, type: 'note', label: id, x: 0, y: 0, width: 9, height: 9, layerId: DEFAULT_LAYERS[0]!.id, ...more }
}

// The cases differ in whether the collapsed frame is selected itself: without it `held` drops out,
// with it `held` stays.
test.each([
	{ selected: ['held', 'free'], left: ['free'] },
	{ selected: ['frame', 'held'], left: ['frame', 'held'] },
])(
	'folding a frame away leaves of $selected only $left selected, so that Delete takes nothing unseen',
	({ selected, left }) => {
		const nodes = [node('frame', { type: 'frame' }), node('held', { parentId: 'frame' }), node('free')]
		setBoard({ nodes, edges: [], layers: [...DEFAULT_LAYERS] })
		// Must be mounted before the fold, because a store subscriber hears only later changes.
		renderHook(useWorkspaceEvents)
		setSelectedNodeIds(selected)
		updateNode('frame', { collapsed: true })
		expect(useCanvas.getState().selectedNodeIds).toEqual(left)
	},
)
