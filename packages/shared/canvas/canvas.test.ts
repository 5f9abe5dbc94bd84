/*
 * Runs the canvas functions on small records built in place and compares the results, down to the
 * order of lists and, where views depend on it, the identity of objects. Three builders supply
 * nodes, layers and edges with fixed defaults, so a case spells out only what matters to it. The
 * tests share no changing state and can run in any order. Most tables put the case or its input
 * into the test's title.
 */
import { expect, test } from 'vitest'
import { absoluteRects } from './absoluteRects'
import type { CanvasEdge, CanvasNode, Layer } from './board'
import { keepUnchanged } from './keepUnchanged'
import { reorderLayers } from './layers'
import { linkPictures } from './linkPictures'
import { mergeBoards } from './mergeBoards'
import { searchNodes } from './nodeText'
import { descendantIds, removeNodesCascade } from './nodeTree'
import { normalizeCanvasDoc } from './normalizeCanvasDoc'
import { focusViewport } from './viewGeometry'

/**
 * The offset of 10, 20 makes nesting visible in results: each level adds it once. `more` is spread
 * last, so it overrides any default.
 */
const node = (id: string, more: Partial<CanvasNode> = {}): CanvasNode => ({
	id,
	type: 'note',
	label: id,
	x: 10,
	y: 20,
	width: 200,
	height: 100,
	layerId: 'a',
	...more,
})
const layer = (id: string): Layer => ({ id, name: id, visible: true, locked: false, color: '#fff' })
const edge = (sourceId: string, targetId: string) =>
	({ id: `${sourceId}-${targetId}`, sourceId, targetId }) as CanvasEdge

// A parent that is missing or is the node itself counts as none. In the cycle, `a` is taken as the
// root at 10, 20, so `b` lies at 20, 40 and `below` at 30, 60.
test.each<[string, CanvasNode[], Record<string, [number, number]>]>([
	[
		'children listed before their parents',
		[node('grandchild', { parentId: 'child' }), node('child', { parentId: 'root' }), node('root', { x: 100, y: 100 })],
		{ root: [100, 100], child: [110, 120], grandchild: [120, 140] },
	],
	['a missing parent', [node('lost', { parentId: 'gone' })], { lost: [10, 20] }],
	['its own parent', [node('self', { parentId: 'self' })], { self: [10, 20] }],
	[
		'each other’s parents, and a child below them',
		[node('below', { parentId: 'b' }), node('a', { parentId: 'b' }), node('b', { parentId: 'a' })],
		{ a: [10, 20], b: [20, 40], below: [30, 60] },
	],
])('absolute boxes: %s', (_case, nodes, expected) => {
	const rects = absoluteRects(nodes)
	expect(Object.fromEntries([...rects].map(([id, { x, y }]) => [id, [x, y]]))).toEqual(expected)
	// `toEqual` ignores the order of keys in objects, so the order is checked apart: parents come
	// before their children, even if listed after them.
	expect([...rects.keys()]).toEqual(Object.keys(expected))
})

test('a chain of 100,000 nested nodes does not overflow the stack', () => {
	// The parent of `n0` would be `n-1`, which doesn't exist, so the chain has a root. With x = 1
	// for each node, the last one lies at 100,000.
	const chain = Array.from({ length: 100_000 }, (_, i) => node(`n${i}`, { parentId: `n${i - 1}`, x: 1, y: 0 }))
	expect(absoluteRects(chain).get('n99999')?.x).toBe(100_000)
	expect(descendantIds(chain, ['n0']).size).toBe(100_000)
})

test('removing a group removes everything inside and every edge that touches it', () => {
	// The deepest node comes first, so a single pass that looks for children of nodes already
	// removed would miss `leaf`.
	const nodes = [
		node('leaf', { parentId: 'inner' }),
		node('inner', { parentId: 'group' }),
		node('group'),
		node('other'),
	]
	const kept = removeNodesCascade(nodes, [edge('other', 'leaf'), edge('other', 'other2')], ['group'])
	expect(kept.nodes.map(({ id }) => id)).toEqual(['other'])
	// This edge stays although no node `other2` exists, because only edges that touch a removed id
	// go.
	expect(kept.edges.map(({ id }) => id)).toEqual(['other-other2'])
})

test('loading keeps all layers and what it does not know, and gives every node a layer', () => {
	const board = normalizeCanvasDoc({
		nodes: [node('on-c', { layerId: 'c' }), node('on-x', { layerId: 'x' }), node('on-none', { layerId: '' })],
		edges: [edge('on-c', 'on-x')],
		layers: [layer('a'), layer('b'), layer('c')],
		activeLayerId: 'b',
		pluginKey: 1,
	})
	expect(board.layers.map(({ id }) => id)).toEqual(['a', 'b', 'c'])
	// The unknown layer `x` and the empty one both become `a`, the first layer, not the active
	// layer `b`.
	expect(board.nodes.map(({ layerId }) => layerId)).toEqual(['c', 'a', 'a'])
	expect(board).toMatchObject({ edges: [{ id: 'on-c-on-x' }], activeLayerId: 'b', pluginKey: 1 })
})

// `undefined` means that the data must stay as it is. The second id is a UUID with one capital
// letter, which counts too, and the type `prompt` is not among those that are reset.
test.each([
	['image', 'job-7', { status: 'idle', prompt: 'cat' }],
	['image', '7b1f4c7e-0c1d-4b8e-9f53-0d6a2f1c9E10', undefined],
	['prompt', 'job-7', undefined],
])('results of jobs that are gone: %s with job %s', (type, jobId, expected) => {
	const data = { status: 'completed', jobId, imageUrl: 'u', fileIds: ['f'], prompt: 'cat' }
	const board = normalizeCanvasDoc({ nodes: [node('n', { type, data })], edges: [], layers: [layer('a')] })
	expect(board.nodes[0]?.data).toEqual(expected ?? data)
})

test.each([
	[null, 0],
	['text', 0],
	[{ nodes: [node('n', { layerId: 'x' }), null], edges: 'none', activeLayerId: 'x' }, 1],
	[{ nodes: [node('n')], edges: [], layers: [] }, 1],
])('a damaged document opens with the default layer: %j', (doc, nodeCount) => {
	const board = normalizeCanvasDoc(doc)
	expect(board.nodes).toHaveLength(nodeCount)
	expect(board).toEqual({ nodes: board.nodes, edges: [], layers: [expect.objectContaining({ id: 'layer-main' })] })
})

test.each([
	['a', 'c', 'top', 'bac'],
	['a', 'c', 'bottom', 'bca'],
	['c', 'a', 'top', 'cab'],
	['c', 'a', 'bottom', 'acb'],
	['b', 'b', 'top', 'abc'],
	['b', 'gone', 'top', 'abc'],
] as const)('moving layer %s to %s, %s', (moved, target, position, expected) => {
	// The target's index is counted without the moved layer. For `a` to `c`, the rest is `b`, `c`
	// with the target at 1, so `top` inserts at 1 (`bac`) and `bottom` at 2 (`bca`).
	const order = reorderLayers(['a', 'b', 'c'].map(layer), moved, target, position)
	expect(order.map(({ id }) => id).join('')).toBe(expected)
})

// A row with one text expects it back unchanged.
test.each([
	['![a cat](https://a.com/?q=secret) and !![](//a.com)', '[a cat](https://a.com/?q=secret) and [](//a.com)'],
	['![a cat][1]\n\n[1]: https://a.com', '! [a cat][1]\n\n[1]: https://a.com'],
	['if (!![1, 2].includes(x)) return', 'if (!! [1, 2].includes(x)) return'],
	['![own](vellora-asset://asset/cat.png) ![known](https://b.com/x) ![with a title](https://b.com/x "Rain")'],
	['![a](vellora-asset://a "![b](https://a.com)")', '! [a](vellora-asset://a "[b](https://a.com)")'],
	['![![own](vellora-asset://a)](https://a.com)', '! [![own](vellora-asset://a)](https://a.com)'],
	// The code between the ticks hides the first address, so the second one belongs to the picture.
	['![`](vellora-asset://a)`](https://a.com)', '! [`](vellora-asset://a)`](https://a.com)'],
])('written by a model, %j loads nothing new from the web', (written, shown = written) => {
	expect(linkPictures(written, (url) => url === 'https://b.com/x')).toBe(shown)
})

test('search looks at label, name, type and prompt in any case, and finds nothing for blanks', () => {
	const nodes = [node('1', { type: 'image' }), node('2', { name: 'Mima' }), node('3', { label: 'Lima' }), node('4')]
	nodes.push(node('5', { data: { prompt: 'Many animals' } }))
	// The query becomes `ima`, which is also inside "animals". Labels default to the ids, here
	// digits, so they add no matches.
	expect(searchNodes(nodes, ' IMA ').map(({ id }) => id)).toEqual(['1', '2', '3', '5'])
	expect(searchNodes(nodes, '  ')).toEqual([])
})

test.each([
	['zooms in on a small node', { width: 200, height: 100 }, 0.5, 1.25],
	['keeps a closer view', { width: 200, height: 100 }, 2, 2],
	['shows a large node whole', { width: 2304, height: 100 }, 2, 0.5],
])('focus: %s', (_case, size, zoom, expected) => {
	const box = { x: 1000, y: 500, ...size }
	const view = focusViewport({ box, container: { width: 1200, height: 800 }, zoom })
	// The wide node takes 2304 × 0.5 = 1152 of the 1200 pixels.
	expect(view.zoom).toBe(expected)
	expect((box.x + box.width / 2) * view.zoom + view.x).toBe(600)
	// The node's middle lies halfway between 76 and 800 - 36 - 168 = 596, so at 336 and not at
	// 400, half the height.
	expect((box.y + box.height / 2) * view.zoom + view.y).toBe((76 + 800 - 36 - 168) / 2)
})

test('a reloaded list keeps the objects that hold the same, in whatever order their keys arrive', () => {
	const known = [node('a', { data: { tags: [1, { b: 2 }] } }), node('b')]
	const { id, ...rest } = known[0]!
	// Moves `id` to the end and adds an undefined key, neither of which may count as a change.
	const same = { ...rest, name: undefined, id }
	expect(keepUnchanged([same, known[1]!], known)).toBe(known)
	const changed = keepUnchanged([{ ...same, data: { tags: [1, { b: 3 }] } }, known[1]!], known)
	expect(changed[0]).toEqual({ ...known[0], data: { tags: [1, { b: 3 }] } })
	expect(changed[1]).toBe(known[1])
	// Every object is known here, but the places differ, so `known` itself must not come back.
	expect(keepUnchanged(known.toReversed(), known)).toEqual([known[1], known[0]])
})

// Each letter is a layer, and the texts are the agreed, our, their and the merged order. In the
// third row, `b` between `a` and `c` must count as a new order, or it would come last as an added
// record: `acb`.
test.each([
	['ours moved one, theirs added one', 'abc', 'cab', 'abcd', 'cabd'],
	['theirs moved one, ours added one', 'abc', 'abcd', 'cab', 'cabd'],
	['ours brought one back to its place, theirs removed another', 'acd', 'abcd', 'ac', 'abc'],
	['both moved the same one', 'abc', 'bac', 'bca', 'bac'],
])('merging layers: %s', (_case, ...orders) => {
	const [agreed, ours, theirs, merged] = orders.map((ids) => ({ nodes: [], edges: [], layers: [...ids].map(layer) }))
	// In the app, unchanged records are the same objects. The result must be the same then.
	for (const board of [ours!, theirs!])
		board.layers = board.layers.map((own) => agreed!.layers.find(({ id }) => id === own.id) ?? own)
	expect(mergeBoards(agreed!, ours!, theirs!).layers).toEqual(merged!.layers)
})
