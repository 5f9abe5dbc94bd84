/*
 * Checks how containers take in, release and fit their nodes. Small boards are built with `node`,
 * passed through the wrap, drop and fit functions, and compared as stored boxes or as places on
 * the canvas. The stored place of a child counts from its container, so a child's numbers may
 * change while it stays where it is on the canvas. Where nothing should change, `toBe` asks for
 * the very same list or node, not just an equal one.
 */
import { expect, test } from 'vitest'
import { absoluteRects, type CanvasNode } from '#shared'
import { growGroups, refitParentFrame, refitParentGroup } from './fitContainers'
import { reparentOnDrop } from './reparentOnDrop'
import { ungroupNode, wrapSelection } from './wrapSelection'

type Box = [x: number, y: number, width: number, height: number]

/** Makes a node. Its id decides the type: `group-a` is a group, `frame-a` a frame, and all others are notes. */
const node = (id: string, [x, y, width, height]: Box, parentId?: string): CanvasNode => ({
	id,
	type: /^(group|frame)/.exec(id)?.[0] ?? 'note',
	label: id,
	x,
	y,
	width,
	height,
	layerId: 'layer',
	...(parentId && { parentId }),
})
/**
 * A missing parent becomes `null`, so that an expected box can demand that a node has none.
 */
const stored = (nodes: CanvasNode[]) =>
	Object.fromEntries(
		nodes.map(({ id, parentId, x, y, width, height }) => [id, [x, y, width, height, parentId ?? null]]),
	)
/**
 * Throws for an id that isn't in the list, so a lost node fails the test.
 */
const absolute = (nodes: CanvasNode[], id: string) => {
	const { x, y } = absoluteRects(nodes).get(id)!
	return [x, y]
}

// The frame has a margin of 40 and 28 more for its title: y is 0 - 40 - 28 = -68, and the height
// is 100 + 2 * 40 + 28 = 208.
test.each<['group' | 'frame', Box]>([
	['group', [-16, -16, 232, 132]],
	['frame', [-40, -68, 280, 208]],
])('a new %s leaves room around what it holds', (kind, [x, y, width, height]) => {
	const nodes = [node('a', [0, 0, 200, 100])]
	// The unknown id is skipped. The container comes last in the list.
	const [inside, container] = wrapSelection(nodes, ['gone', 'a'], kind)
	expect(container).toMatchObject({ type: kind, x, y, width, height, layerId: 'layer' })
	expect(inside).toMatchObject({ parentId: container!.id, x: -x, y: -y })
	// Without a known id there are no bounds, and the answer is a copy of the list, hence
	// `toEqual`.
	expect(wrapSelection(nodes, ['gone'], kind)).toEqual(nodes)
})

test('wrapping and freeing again leaves every node at its place', () => {
	const nodes = [
		node('group-a', [10, 20, 300, 300]),
		node('a', [30, 40, 50, 50], 'group-a'),
		node('b', [100, 40, 50, 50], 'group-a'),
		node('c', [500, 0.5, 50, 50]),
	]
	// The half pixel of `c` puts the top of the new group at -15.5, which is rounded to -15. `c`
	// is then stored at 15.5, counted from the rounded edge, and so stays at exactly 0.5.
	const wrapped = wrapSelection(nodes, ['a', 'c'], 'group')
	const outer = wrapped.at(-1)!
	// Wrapping takes `a` out of its old group but doesn't resize that group.
	expect(wrapped[0]).toBe(nodes[0])
	for (const id of ['a', 'b', 'c']) expect(absolute(wrapped, id)).toEqual(absolute(nodes, id))

	const nested = wrapSelection(wrapped, [outer.id], 'frame')
	const freedInside = ungroupNode(nested, outer.id)
	expect(freedInside.removedId).toBe(outer.id)
	// The freed nodes move up one level, into the frame that held the dissolved group.
	expect(freedInside.nodes.find(({ id }) => id === 'a')?.parentId).toBe(nested.at(-1)!.id)
	const free = ungroupNode(freedInside.nodes, nested.at(-1)!.id).nodes
	expect(free.find(({ id }) => id === 'a')).not.toHaveProperty('parentId')
	for (const id of ['a', 'b', 'c']) expect(absolute(free, id)).toEqual(absolute(nodes, id))
})

const twoGroups = [
	node('group-a', [0, 0, 200, 200]),
	node('group-b', [200, 0, 200, 200]),
	node('kept', [20, 30, 100, 100], 'group-a'),
]

// In the first case the node covers 40 * 100 of `group-a` and 60 * 100 of `group-b`. In the second
// it covers 50 * 100 of both, and the earlier group wins because only a larger area replaces the
// best one so far.
test.each<[string, CanvasNode[], ReturnType<typeof stored>]>([
	[
		'joins the group it overlaps most',
		[...twoGroups, node('it', [160, 20, 100, 100])],
		{ it: [-40 + 56, 20, 100, 100, 'group-b'], 'group-b': [200 - 56, 0, 256, 200, null] },
	],
	['joins the earlier of two', [...twoGroups, node('it', [150, 20, 100, 100])], { it: [150, 20, 100, 100, 'group-a'] }],
	[
		'leaves its group, which shrinks',
		[...twoGroups, node('it', [500, 10, 100, 100], 'group-a')],
		{ it: [500, 10, 100, 100, null], 'group-a': [0, 0, 136, 146, null] },
	],
	[
		'pushes its group out to the left and top',
		[...twoGroups, node('it', [-30, -20, 100, 100], 'group-a')],
		{ it: [16, 16, 100, 100, 'group-a'], kept: [66, 66, 100, 100, 'group-a'], 'group-a': [-46, -36, 246, 236, null] },
	],
])('a node that was let go %s', (_case, nodes, expected) => {
	// In the last case the left edge moves by -30 - 16 = -46 and the top by -20 - 16 = -36. The
	// children's stored places gain 46 and 36 in return.
	const dropped = reparentOnDrop(nodes, 'it')
	expect(stored(dropped)).toMatchObject(expected)
	for (const id of ['it', 'kept']) expect(absolute(dropped, id)).toEqual(absolute(nodes, id))
})

test('a node dropped on a folded group lies below what that holds, and the group stays where it is', () => {
	const [group, ...others] = twoGroups
	const nodes = [{ ...group!, collapsed: true }, ...others, node('it', [10, -60, 100, 100])]
	// `kept` ends at 130, so the node goes to 130 + 16 = 146. It then ends at 246, and the group
	// grows to 246 + 16 = 262.
	expect(stored(reparentOnDrop(nodes, 'it'))).toMatchObject({
		it: [16, 146, 100, 100, 'group-a'],
		'group-a': [0, 0, 200, 262, null],
	})
})

test('a drop that changes nothing answers the same list', () => {
	const nodes = [
		...twoGroups,
		node('group-c', [10, 10, 50, 50]),
		node('frame', [900, 0, 100, 100]),
		node('framed', [10, 10, 50, 50], 'frame'),
		node('free', [600, 0, 50, 50]),
		node('holder', [200, 0, 50, 50]),
	]
	// `kept` overlaps `group-a` more than `group-c`, and is already in it with enough room, so
	// nothing has to grow.
	for (const id of ['gone', 'group-c', 'framed', 'free', 'kept']) expect(reparentOnDrop(nodes, id)).toBe(nodes)
	// `holder` does overlap `group-b`, but a group without a drop area can't be joined.
	expect(reparentOnDrop(nodes, 'holder', () => undefined)).toBe(nodes)
	// The group lies inside the dropped node. Joining it would make each the parent of the other.
	const holdsGroup = [node('it', [0, 0, 50, 50]), node('group-d', [5, 5, 50, 50], 'it')]
	expect(reparentOnDrop(holdsGroup, 'it')).toBe(holdsGroup)
})

test('containers follow the size of a child: groups both ways, frames only up', () => {
	const nodes = [
		node('group-a', [0, 0, 300, 300]),
		node('a', [10, 10, 20, 20], 'group-a'),
		node('frame-a', [0, 0, 300, 300]),
		node('b', [290, 10, 20, 20], 'frame-a'),
	]
	// Each function acts on one type of container only, and leaves a parent of the other type
	// alone.
	expect(refitParentFrame(nodes, 'a')).toBe(nodes)
	expect(refitParentGroup(nodes, 'b')).toBe(nodes)
	// The contents need just 30 + 16 = 46 each way, so the smallest size of a group applies.
	expect(stored(refitParentGroup(nodes, 'a'))).toMatchObject({ 'group-a': [0, 0, 80, 48, null] })
	// The width becomes 310 + 24 = 334. The height would need only 54 and stays at 300.
	expect(stored(refitParentFrame(nodes, 'b'))).toMatchObject({ 'frame-a': [0, 0, 334, 300, null] })
})

test('a group that is too small on one side gains the margin on both', () => {
	const nodes = [node('group-a', [0, 0, 300, 200]), node('a', [220, 10, 100, 90], 'group-a')]
	// The child ends at 320, past the width of 300, so the width becomes 320 + 16. The height was
	// sufficient, but still becomes 200 + 16.
	expect(stored(growGroups(nodes))).toMatchObject({ 'group-a': [0, 0, 336, 216, null] })
	// A child that just touches the border doesn't reach over it, so the group keeps its object.
	const roomy = [node('group-a', [0, 0, 320, 200]), nodes[1]!]
	expect(growGroups(roomy)[0]).toBe(roomy[0])
})
