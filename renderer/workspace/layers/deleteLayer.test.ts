/*
 * Checks `deleteLayer` on nested groups whose layers differ, where nodes that stay would otherwise
 * lose their parents or jump.
 */
import { expect, test } from 'vitest'
import { absoluteRects, type Board, type CanvasEdge, type CanvasNode } from '#shared'
import { deleteLayer } from './deleteLayer'

/**
 * An id that begins with `group` makes a group. Every node has the same place, which counts from
 * its parent if it has one.
 */
const node = (id: string, layerId: string, parentId?: string): CanvasNode => {
	const place = { x: 100, y: 10, width: 9, height: 9 }
	return {
		id,
		type: id.startsWith('group') ? 'group' : 'note',
		label: id,
		...place,
		layerId,
		...(parentId && { parentId }),
	}
}
const edge = (sourceId: string, targetId: string) =>
	({ id: `${sourceId}-${targetId}`, sourceId, targetId }) as CanvasEdge
const layer = (id: string) => ({ id, name: id, visible: true, locked: false, color: '#fff' })

test('what a deleted layer grouped of other layers stays where it is, in the group around that one', () => {
	// Two nested groups go at once, so `member` has to climb two levels to reach `group-outer`.
	const board: Board = {
		nodes: [
			node('group-outer', 'kept'),
			node('group-gone', 'gone', 'group-outer'),
			node('group-gone-too', 'gone', 'group-gone'),
			node('member', 'kept', 'group-gone-too'),
			node('mate', 'gone', 'group-outer'),
		],
		edges: [edge('member', 'mate'), edge('group-outer', 'member')],
		layers: [layer('gone'), layer('kept')],
		activeLayerId: 'gone',
	}
	const left = deleteLayer(board, 'gone')
	expect(left.nodes.map(({ id, parentId }) => [id, parentId])).toEqual([
		['group-outer', undefined],
		['member', 'group-outer'],
	])
	// Four nested places of 100, 10 add up to 400, 40 before the deletion, and the sum must be the
	// same after it.
	expect(absoluteRects(left.nodes).get('member')).toMatchObject({ x: 400, y: 40 })
	// The edge to `mate` goes because that node was on the deleted layer. The deleted layer was
	// active, so the remaining one takes over.
	expect(left).toMatchObject({ edges: [{ id: 'group-outer-member' }], layers: [{ id: 'kept' }], activeLayerId: 'kept' })
})
