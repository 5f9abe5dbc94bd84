/*
 * Checks the layouts by exact coordinates, and then how their places are written into nodes whose
 * containers must grow. The helpers build nodes and edges from short notations, and `lay` reduces
 * a result to pairs of x and y by id. Nodes missing from such a result were left where they are.
 */
import { expect, test } from 'vitest'
import type { CanvasEdge, CanvasNode } from '#shared'
import { applyLayout } from './applyLayout'
import { arrangeBoard } from './arrangeBoard'
import { type LayoutMode, type LayoutOptions, layoutNodes } from './layoutNodes'

type Places = Record<string, [x: number, y: number]>

/**
 * Nodes are squares of 100 unless `more` says otherwise, which keeps the sums simple. An id that
 * begins with "start" also sets the type, which the tree layout treats specially.
 */
const node = (id: string, x: number, y: number, more: Partial<CanvasNode> = {}): CanvasNode => ({
	id,
	type: id.startsWith('start') ? 'start' : 'note',
	label: id,
	x,
	y,
	width: 100,
	height: 100,
	layerId: '',
	...more,
})
const at = (places: Places) => Object.entries(places).map(([id, [x, y]]) => node(id, x, y))
/**
 * "a>b b>c" gives two edges. Splitting an empty text yields one empty string, which the filter
 * removes, so that it means no edges.
 */
const wires = (text: string) =>
	text
		.split(' ')
		.filter(Boolean)
		.map((pair) => ({ sourceId: pair.split('>')[0], targetId: pair.split('>')[1] }) as CanvasEdge)
const lay = (nodes: CanvasNode[], edges = '', mode?: LayoutMode, options?: LayoutOptions): Places =>
	Object.fromEntries([...layoutNodes(nodes, wires(edges), mode, options)].map(([id, { x, y }]) => [id, [x, y]]))

// The expected places were calculated by hand: columns 220 apart, rows 240 apart, around the old centre.
test.each<[string, Places, string, Places]>([
	[
		'a chain lies in one row',
		{ a: [0, 0], b: [0, 200], c: [0, 400] },
		'a>b b>c',
		{ a: [-220, 200], b: [0, 200], c: [220, 200] },
	],
	[
		'a fork keeps its old order, and its end is centred on it',
		{ a: [0, 100], b: [0, 300], c: [0, 0], d: [0, 200] },
		'a>b a>c b>d c>d',
		{ a: [-220, 30], b: [0, 270], c: [0, 30], d: [220, 150] },
	],
	[
		'an inner column turns towards what follows it',
		{ p: [0, 0], q: [0, 300], b: [0, 300], c: [0, 0], d: [0, 0], e: [0, 0] },
		'p>b p>c q>c b>d c>e',
		{ p: [-220, -45], q: [-220, 255], c: [0, 105], b: [0, 345], e: [220, 105], d: [220, 345] },
	],
	[
		'a cycle is cut where the search began; the lower part stands below it',
		{ a: [0, 0], b: [0, 200], alone: [0, 150] },
		'a>b b>a',
		{ b: [-50, -104], a: [170, -104], alone: [-170, 304] },
	],
	[
		'a start node comes first whatever leads to it',
		{ a: [0, 0], start: [0, 50] },
		'a>start',
		{ a: [0, -95], start: [0, 145] },
	],
])('tree: %s', (_case, before, edges, after) => {
	expect(lay(at(before), edges, 'tree')).toEqual(after)
})

test('circles: a lone node sits on the centre, the others on rings by their distance', () => {
	// The common centre is (150, 150). `a` and `b` share ring 0, whose radius is 240 * 0.5 = 120,
	// so `a` has its left side at 150 + 120 - 50 = 220. `c` is alone on ring 1 and gets radius 0.
	expect(lay(at({ a: [0, 0], b: [200, 0], c: [100, 300] }), 'a>c', 'circular')).toEqual({
		a: [220, 100],
		b: [-20, 100],
		c: [100, 100],
	})
	const unreached = at({ a: [0, 0], x: [0, 0], y: [0, 0] })
	// No search from `a` reaches the cycle of `x` and `y`, so both go one ring further out, at
	// radius 240 around (50, 50).
	expect(lay(unreached, 'x>y y>x', 'circular')).toEqual({ a: [0, 0], x: [240, 0], y: [-240, 0] })
})

test('grid: columns and rows are as large as their largest node', () => {
	const sizes: [number, number][] = [
		[100, 10],
		[200, 20],
		[50, 30],
		[300, 40],
	]
	const nodes = sizes.map(([width, height], index) => node(`n${index}`, 7, 7, { width, height }))
	// `n3` wraps into the first column and widens it to 300, so the second begins at 100 + 300 +
	// 80 = 480. The tallest node of the first row is 30, which puts the next at 100 + 30 + 90 =
	// 220. No mode is given, so this also covers the default.
	expect(lay(nodes)).toEqual({ n0: [100, 100], n1: [480, 100], n2: [760, 100], n3: [100, 220] })
})

test('each container is laid out by itself; locked and folded-away nodes stay', () => {
	const nodes = [
		node('group', 900, 900, { type: 'group' }),
		node('a', 0, 0, { parentId: 'group' }),
		node('b', 0, 100, { parentId: 'group' }),
		node('orphan', 5, 5, { parentId: 'gone' }),
		node('locked', 0, 0, { locked: true }),
		node('folded', 0, 0, { type: 'frame', collapsed: true }),
		node('inner', 0, 0, { type: 'group', parentId: 'folded' }),
		node('hidden', 0, 0, { parentId: 'inner' }),
	]
	// `orphan` names a parent that doesn't exist and is therefore placed among the outermost
	// nodes. Inside the collapsed frame even `hidden`, two levels down, gets no place. The edge
	// from `b` to `orphan` crosses containers and has no effect here.
	expect(lay(nodes, 'a>b b>orphan')).toEqual({
		group: [100, 100],
		a: [100, 100],
		b: [280, 100],
		orphan: [280, 100],
		folded: [460, 100],
	})
	// Naming a locked node in `onlyIds` is not enough to move it; `includeLocked` is needed as
	// well.
	expect(lay(nodes, '', 'grid', { onlyIds: ['locked', 'a'] })).toEqual({ a: [100, 100] })
	expect(lay(nodes, '', 'grid', { onlyIds: ['locked'], includeLocked: true })).toEqual({ locked: [100, 100] })
})

test('a chain longer than the call stack is laid out', () => {
	const nodes = Array.from({ length: 20_000 }, (_, index) => node(`${index}`, 0, 0))
	// Each node leads to the one before it in the list, so the chain starts at 19999 and node 0
	// ends up furthest right.
	const edges = nodes.slice(1).map((target, index) => ({ sourceId: target.id, targetId: `${index}` }) as CanvasEdge)
	const positions = layoutNodes(nodes, edges, 'tree')
	expect(positions.get('0')!.x - positions.get('19999')!.x).toBe(19_999 * 220)
	expect(layoutNodes(nodes, edges, 'circular').size).toBe(20_000)
})

test('groups grow to every side around what a layout put outside of them', () => {
	const nodes = [
		node('outer', 0, 0, { type: 'group', width: 300, height: 300 }),
		node('inner', 10, 50, { type: 'group', parentId: 'outer' }),
		node('child', 0, 0, { parentId: 'inner' }),
	]
	const held = applyLayout(nodes, new Map([['child', { x: -50, y: 90 }]]))
	// The child keeps its place on the board while both groups move left: 0 + 10 - 50 before and
	// -72 + 16 + 16 after are both -40. The right side of `outer` stays at -72 + 372 = 300.
	expect(held.map(({ x, y, width, height }) => [x, y, width, height])).toEqual([
		[-72, 0, 372, 300],
		[16, 50, 182, 206],
		[16, 90, 100, 100],
	])
})

test('what a container holds makes room for itself before its neighbours are placed', () => {
	const nodes = [
		node('frame', 0, 0, { type: 'frame', width: 150, height: 300 }),
		node('a', 20, 40, { parentId: 'frame' }),
		node('b', 20, 180, { parentId: 'frame' }),
		node('next', 200, 0),
	]
	const arranged = arrangeBoard(nodes, wires('a>b frame>next'), 'tree')!
	// `a` and `b` are put side by side first, which widens the frame from 150 to 368. Only then is
	// `next` placed, 120 to the right of the new edge: -201 + 368 + 120 = 287. With the old width
	// it would have overlapped the frame.
	expect(arranged.map(({ x, y, width, height }) => [x, y, width, height])).toEqual([
		[-201, 0, 368, 300],
		[24, 110, 100, 100],
		[244, 110, 100, 100],
		[287, 0, 100, 100],
	])
	expect(arrangeBoard([node('locked', 0, 0, { locked: true })], [], 'tree')).toBeUndefined()
	const layers = [{ id: 'done', name: 'Done', visible: true, locked: true, color: '#fff' }]
	// A locked layer holds its nodes in place just as their own lock does.
	expect(arrangeBoard([node('on it', 0, 0, { layerId: 'done' })], [], 'tree', { layers })).toBeUndefined()
})
