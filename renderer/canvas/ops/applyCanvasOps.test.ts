/*
 * Runs plans of operations through `applyCanvasOps` on small boards and compares the nodes and
 * edges that come out. The expected numbers follow from the usual sizes of the node types, the
 * steps of `freeSlots` and the padding of containers, so a change to any of these shows up here.
 * The helpers keep the boards short: each test names only the fields that matter to it.
 */
import { expect, test } from 'vitest'
import { type CanvasEdge, type CanvasNode, nodeDisplayName, type PlannedOp } from '#shared'
import { applyCanvasOps } from './applyCanvasOps'

const layers = [{ id: 'green', name: '', color: '#0f0', visible: true, locked: false }]
const node = (id: string, more: Partial<CanvasNode> = {}): CanvasNode => ({
	id,
	type: 'note',
	label: id,
	x: 0,
	y: 0,
	width: 100,
	height: 100,
	layerId: 'green',
	...more,
})
/**
 * The layer `mine` is deliberately not the `green` of the existing nodes, so a result shows
 * whether a layer came from the context. No colour is given, so added nodes get the default one.
 */
const apply = (nodes: CanvasNode[], ops: PlannedOp[], edges: CanvasEdge[] = []) =>
	applyCanvasOps({ nodes, edges, layers }, ops, { layerId: 'mine' })
const add = (id: string, more = {}): PlannedOp => ({ op: 'add_node', id, node: { type: 'note', label: id, ...more } })
const boxes = (nodes: CanvasNode[]) => nodes.map(({ x, y, width, height }) => [x, y, width, height])

// The board ends at x = 1000, so the first column starts 60 further right, at the top of `a`. Rows
// are 140 apart. `half` and `inside` take no slot: a given x or a parent is enough to fall back on
// 300 for what is missing. So `5` is the fifth to ask for a slot and opens the next column at 1060
// + 260 = 1320.
test('nodes without a place fill columns beside the board; a half-named place is completed, and none covers another', () => {
	const board = [node('a', { x: 900, y: 50 })]
	const ops = [add('1'), add('2'), add('half', { x: 5 }), add('3'), add('inside', { parentId: 'a' }), add('4')]
	const { nodes } = apply(board, [...ops, add('5', { type: 'image' })])
	expect(boxes(nodes.slice(1))).toEqual([
		[1060, 50, 200, 100],
		[1060, 190, 200, 100],
		[5, 300, 200, 100],
		[1060, 330, 200, 100],
		[300, 300, 200, 100],
		[1060, 470, 200, 100],
		[1320, 50, 180, 320],
	])
	// Pictures are 320 high, so rows grow to 320 + 40 = 360. The widest node of a column sets the
	// step to the next one: 300 + 400 + 40 = 740.
	const tall = ['1', '2', '3', '4', '5'].map((id) => add(id, { type: 'image', width: id === '2' ? 400 : 180 }))
	expect(boxes(apply([], tall).nodes)).toEqual([
		[300, 300, 180, 320],
		[300, 660, 400, 320],
		[300, 1020, 180, 320],
		[300, 1380, 180, 320],
		[740, 300, 180, 320],
	])
	// The given height replaces only the usual height; the usual width of 320 stays.
	const large = [add('1', { type: 'script' }), add('2', { type: 'video_composite', height: 400 })]
	expect(boxes(apply([], large).nodes)).toEqual([
		[300, 300, 760, 560],
		[300, 900, 320, 400],
	])
	expect(apply([], [add('1')]).nodes).toEqual([
		{
			id: '1',
			type: 'note',
			label: '1',
			description: '',
			x: 300,
			y: 300,
			width: 200,
			height: 100,
			layerId: 'mine',
			color: '#3b82f6',
			icon: 'Zap',
		},
	])
})

test('an update replaces the fields it names and merges data; the input stays as it was', () => {
	const before = [node('a', { data: { prompt: 'A', seed: 2 } })]
	const op: PlannedOp = { op: 'update_node', id: 'a', patch: { label: 'new', data: { seed: 3 } } }
	expect(apply(before, [op]).nodes).toEqual([{ ...before[0], label: 'new', data: { prompt: 'A', seed: 3 } }])
	expect(before[0]!.data).toEqual({ prompt: 'A', seed: 2 })
})

test('a clip that an agent has cut takes the place of the long one, which stays behind it', () => {
	// The names double as file ids, because `fileIdOf` is expected to read `cut` from the address
	// of `cut.mp4`.
	const [long, cut, first] = ['long', 'cut', 'first'].map((name) => `vellora-asset://asset/${name}.mp4`)
	const show = (data: object) =>
		apply([node('a', { type: 'video', data })], [{ op: 'update_node', id: 'a', patch: { data: { videoUrl: cut } } }])
	// Both lists run in parallel, so the new clip has to go to the front of each.
	const lists = { assetUrls: [long, first], fileIds: ['long', 'first'] }
	expect(show({ videoUrl: long, ...lists, expanded: true }).nodes[0]!.data).toMatchObject({
		videoUrl: cut,
		assetUrls: [cut, long, first],
		fileIds: ['cut', 'long', 'first'],
		expanded: false,
	})
	// Without lists, the clip in `videoUrl` is the former result, and it must not get lost.
	expect(show({ videoUrl: long }).nodes[0]!.data).toMatchObject({ videoUrl: cut, assetUrls: [cut, long] })
	// Nothing was shown before, so there is no variant to keep and no list is made.
	expect(show({}).nodes[0]!.data).toEqual({ videoUrl: cut })
})

test('a new label shows, also over a node that people have named', () => {
	const named = [node('a', { label: 'Video', name: 'Verse' })]
	// The name wins over the label when a node is displayed. Only a patch with a label removes the
	// name; a move leaves it.
	const [relabelled, moved] = [{ label: 'Chorus' }, { x: 10 }].map(
		(patch) => apply(named, [{ op: 'update_node', id: 'a', patch }]).nodes[0]!,
	)
	expect([relabelled!, moved!].map(nodeDisplayName)).toEqual(['Chorus', 'Verse'])
})

test('containers follow what is added to them and moved in them', () => {
	const board = [node('group', { type: 'group' }), node('frame', { type: 'frame' }), node('a', { parentId: 'group' })]
	const { nodes } = apply(board, [
		{ op: 'move_node', id: 'a', x: 10, y: 100 },
		add('b', { parentId: 'frame', x: 0, y: 0, width: 40, height: 200 }),
	])
	// The group reaches 16 beyond `a`: 10 + 100 + 16 = 126 and 100 + 100 + 16 = 216. The frame
	// leaves 24 below `b`, 200 + 24 = 224, and keeps its width of 100, since `b` is only 40 wide.
	expect(boxes(nodes).slice(0, 2)).toEqual([
		[0, 0, 126, 216],
		[0, 0, 100, 224],
	])
})

test('edges take the colour of the layer they start from, and go with their nodes', () => {
	const board = [node('group', { type: 'group' }), node('a', { parentId: 'group' }), node('b', { layerId: '' })]
	const connect = (id: string, sourceId: string, targetId: string, more = {}): PlannedOp => ({
		...{ op: 'add_edge', id, sourceId, targetId },
		...more,
	})
	const ops = [connect('1', 'a', 'b'), connect('2', 'b', 'group'), connect('3', 'a', 'b', { color: '#123' })]
	const toDeleted = [connect('4', 'a', 'deleted'), connect('5', 'deleted', 'b')]
	// The layer of `a` gives `#0f0`, the empty layer id of `b` matches no layer and gives the
	// plain colour, and an edge's own colour beats both. Edges 4 and 5 lack an end and are
	// skipped.
	expect(apply(board, [...ops, ...toDeleted]).edges.map((edge) => edge.color)).toEqual(['#0f0', '#64748b', '#123'])
	// Deleting the group also deletes its child `a`, and each of the three edges touches one of
	// the two.
	const { nodes, edges } = apply(board, [...ops, { op: 'delete_node', id: 'group' }])
	expect([nodes.map((left) => left.id), edges]).toEqual([['b'], []])
})

test('any layout arranges the tree', () => {
	const edges = [{ id: 'e', sourceId: 'a', targetId: 'b' } as CanvasEdge]
	const { nodes } = apply([node('a'), node('b', { y: 200 })], [{ op: 'layout', kind: 'grid' }], edges)
	// The plan asks for a grid but gets the tree: `b` lands to the right of `a`, and the centre of
	// the two stays at (50, 150).
	expect(boxes(nodes).map(([x, y]) => [x, y])).toEqual([
		[-110, 100],
		[110, 100],
	])
})
