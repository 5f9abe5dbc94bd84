// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type Board, boundsOf, type CanvasEdge, type CanvasNode, DEFAULT_LAYERS } from '#shared'
import { macroFromGroup, macroFromSelection } from '../../canvas/macros/buildMacro'
import { readMacro } from '../../canvas/macros/macroTemplate'
import { loadOwnMacros, saveOwnMacro } from './macroStore'
import { placeMacro } from './placeMacro'
import { readMacroFile } from './readMacroFile'

/**
 * The label repeats the id, so a node can still be recognised after insertion has given it a new
 * id. `more` comes last and replaces whole fields: a `data` given there isn't merged with the
 * empty one.
 */
const node = (id: string, x: number, y: number, more: Partial<CanvasNode> = {}): CanvasNode => {
	return { id, type: 'note', label: id, x, y, width: 100, height: 50, layerId: 'layer-main', data: {}, ...more }
}
const edge = (sourceId: string, targetId: string): CanvasEdge => {
	return { id: `${sourceId}${targetId}`, sourceId, targetId, label: '', color: '', animated: true, style: 'curved' }
}
/**
 * Positions of nodes in a group are relative to that group. On the canvas, 'a' lies at (1040, 560)
 * and 'b', two levels deep, at (1000 + 200 + 10, 500 + 60 + 20) = (1210, 580). One edge stays
 * inside the group and the other leaves it.
 */
const board: Board = {
	nodes: [
		node('group', 1000, 500, { type: 'group', width: 400, height: 300, data: { bgColor: '#ef4444' } }),
		node('a', 40, 60, { parentId: 'group', data: { prompt: 'Dusk', status: 'failed', failedJobId: 'j', error: 'x' } }),
		node('inner', 200, 60, { parentId: 'group', type: 'frame' }),
		node('b', 10, 20, { parentId: 'inner' }),
		node('free', 900, 600, { name: 'Hero' }),
	],
	edges: [edge('a', 'b'), edge('b', 'free')],
	layers: [...DEFAULT_LAYERS],
}
/**
 * The spaces, the empty description and the missing tags are there to show what gets trimmed or
 * filled in.
 */
const texts = { name: ' Opening ', description: '', category: 'Storytelling', tags: [] }

// Some tests compare English texts, so the language must be fixed before each of them.
beforeEach(() => localStorage.setItem('vellora:locale', 'en-US'))

test('a selection keeps its places on the canvas, also across groups, and nothing of its last runs', () => {
	// The ids are given in the reverse of the board's order, but the template follows the board.
	const macro = macroFromSelection(board, ['free', 'a'], texts)!
	expect(macro).toMatchObject({
		name: 'Opening',
		description: 'Combo template with 2 nodes and 0 connections',
		tags: ['Custom'],
		edges: [],
	})
	// The corner of the selection is the smallest x and the smallest y, here from different nodes:
	// (900, 560). So 'a' at (1040, 560) becomes (140, 0) and 'free' at (900, 600) becomes (0, 40).
	expect(macro.nodes.map(({ label, relX, relY }) => [label, relX, relY])).toEqual([
		['a', 140, 0],
		['free', 0, 40],
	])
	expect(macro.nodes[0]!.data).toEqual({ prompt: 'Dusk' })
	const { nodes } = placeMacro(macro, { nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }).board
	expect(nodes.map(({ name }) => name)).toEqual([undefined, 'Hero'])
	expect(macroFromSelection(board, ['gone'], texts)).toBeUndefined()
})

test('a group among what is selected comes back with all that lies in it, where it lay', () => {
	// Two ids are selected, yet five nodes come back, since the group brings its contents along.
	const macro = macroFromSelection(board, ['group', 'free'], texts)!
	const { nodes } = placeMacro(macro, { nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }).board
	const labelOf = (id?: string) => nodes.find((node) => node.id === id)?.label
	// The outer nodes move together: their corner (900, 500) goes to (200, 200), which puts the
	// group at (300, 200) and 'free' at (200, 300). Nested nodes keep their positions relative to
	// the parent.
	expect(nodes.map(({ label, x, y, parentId }) => [label, x, y, labelOf(parentId)])).toEqual([
		['group', 300, 200, undefined],
		['a', 40, 60, 'group'],
		['inner', 200, 60, 'group'],
		['b', 10, 20, 'inner'],
		['free', 200, 300, undefined],
	])
})

test('a group comes back as a group each time, clear of all else and on a layer that people see', () => {
	const macro = macroFromGroup(board, 'group', texts)!
	// The size comes from the contents, not from the group's own 400 by 300. Within the group they
	// span x 40 to 310 and y 60 to 130, and a margin of 16 on each side makes 270 + 32 = 302 and
	// 70 + 32 = 102.
	expect(macro.group).toEqual({ label: 'group', width: 302, height: 102, bgColor: '#ef4444' })
	expect(macro.nodes.map(({ relX, relY }) => [relX, relY])).toEqual([
		[16, 16],
		[176, 16],
		[186, 36],
	])
	expect(macroFromGroup(board, 'free', texts)).toBeUndefined()

	const layers = [
		{ ...DEFAULT_LAYERS[0]!, visible: false },
		{ ...DEFAULT_LAYERS[0]!, id: 'seen' },
	]
	// At (200, 200) the group would cover the node at (250, 250), so it lands at y 402. The second
	// insertion finds that place taken too and lands 202 further down.
	const once = placeMacro(macro, { ...board, layers, nodes: [node('there', 250, 250)], edges: [] })
	const twice = placeMacro(macro, once.board)
	const groups = twice.board.nodes.filter(({ type }) => type === 'group')
	expect(groups.map(({ x, y, layerId }) => [x, y, layerId])).toEqual([
		[200, 402, 'seen'],
		[200, 604, 'seen'],
	])
	expect(twice.addedIds).toHaveLength(4)
	expect(twice.board.nodes).toHaveLength(1 + 2 * 4)
	// The edge from 'b' to 'free' leaves the group and isn't part of the template. The remaining
	// one is inserted twice and must get a new id each time.
	expect(new Set(twice.board.edges.map(({ id }) => id)).size).toBe(2)
})

test('a template of a finished film has what people wrote and brought, and nothing that was made of it', () => {
	const made = (name: string) => ({ assetUrls: [name], fileIds: [name], status: 'completed' })
	// `logo` below adds the lists that an untouched upload has. It is also what 'sky' must return
	// to, apart from its prompt, once its generated pictures are gone.
	const upload = { imageUrl: 'logo', imageFileId: 'logo', imageName: 'logo.png' }
	const logo = { ...upload, assetUrls: ['logo'], fileIds: ['logo'] }
	const maker = { model: 'veo', providerId: 'mine' }
	// `audioFileId` is what marks a recording as the user's own. The 'voice' and 'song' nodes have
	// audio without it, and theirs is dropped.
	const recording = { prompt: 'Hello', audioUrl: 'own', fileId: 'own', audioFileId: 'own' }
	const film = {
		nodes: [
			node('logo', 0, 0, { type: 'image', data: logo }),
			// An uploaded logo from which the node has generated two pictures.
			node('sky', 0, 100, {
				type: 'image',
				width: 406,
				data: { ...upload, prompt: 'Sky', imageUrl: 'b', assetUrls: ['b', 'a', 'logo'], fileIds: ['b', 'a', 'logo'] },
			}),
			node('clip', 0, 200, { type: 'video', data: { prompt: 'Rain', seed: 7, videoUrl: 'c', ...made('c'), ...maker } }),
			node('voice', 0, 300, { type: 'audio', data: { prompt: 'Hello', voice: 'v', audioUrl: 'v', fileId: 'v' } }),
			// Own recordings in place of speech, the second one of an earlier release.
			node('line', 0, 310, { type: 'audio', data: { ...recording, ...maker, spoken: { text: 'Hi' } } }),
			node('old line', 0, 320, { type: 'audio', data: { ...recording, ...maker, voice: 'v' } }),
			node('chosen', 0, 330, { type: 'image', data: { prompt: 'Sea', genModelKey: 'a::b', ...maker } }),
			node('plugin', 0, 340, { type: 'acme_image', data: { prompt: 'Sea', ...maker } }),
			node('music', 0, 400, { type: 'gen_music', data: { prompt: 'Piano', assetUrl: 'song' } }),
			node('song', -50, 400, { type: 'audio', data: { audioUrl: 'song', fileId: 'song' } }),
			node('noise', 0, 500, { type: 'audio', data: { audioUrl: 'n', fileId: 'n', audioFileId: 'n' } }),
			node('cut', 400, 0, { type: 'video_composite', data: { ratio: '16:9', made: ['film'], skipped: [] } }),
			node('film', 800, 0, { type: 'video', data: { videoUrl: 'film', ...made('film') } }),
			node('brief', 0, 600, { type: 'prompt', data: { prompt: 'Sum up', fileId: 'doc', assetUrl: 'doc' } }),
		],
		edges: [
			...['clip', 'voice', 'song', 'noise'].map((id) => edge(id, 'cut')),
			...[edge('music', 'song'), edge('cut', 'film')],
		],
		layers: [...DEFAULT_LAYERS],
	}
	const ids = film.nodes.map(({ id }) => id)
	const saved = macroFromSelection(film, ids, texts)!
	const empty = { nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }
	const inserted = placeMacro(saved, empty).board
	const labels = new Map(inserted.nodes.map(({ id, label }) => [id, label]))
	// 'song' and 'film' are missing because they are results of 'music' and 'cut'. `maker` goes
	// from the built-in types but stays on 'plugin'.
	expect(Object.fromEntries(inserted.nodes.map(({ label, data }) => [label, data]))).toEqual({
		logo,
		sky: { ...logo, prompt: 'Sky' },
		clip: { prompt: 'Rain', seed: 7 },
		voice: { prompt: 'Hello', voice: 'v' },
		line: { ...recording, spoken: { text: 'Hi' } },
		'old line': { ...recording, voice: 'v', spoken: { text: 'Hello', voice: 'v' } },
		chosen: { prompt: 'Sea', genModelKey: 'a::b' },
		plugin: { prompt: 'Sea', ...maker },
		music: { prompt: 'Piano' },
		noise: { audioUrl: 'n', fileId: 'n', audioFileId: 'n' },
		cut: { ratio: '16:9' },
		brief: { prompt: 'Sum up', fileId: 'doc', assetUrl: 'doc' },
	})
	// 'song' stood between 'music' and 'cut', so leaving it out must join its two neighbours
	// directly.
	const wires = inserted.edges.map(({ sourceId, targetId }) => `${labels.get(sourceId)} ${labels.get(targetId)}`)
	expect(wires).toEqual(['clip cut', 'voice cut', 'music cut', 'noise cut'])
	// The leftmost node, 'song' at x -50, was left out. Offsets must be measured from the nodes
	// that remain, or the smallest would be 50.
	expect(Math.min(...saved.nodes.map(({ relX }) => relX))).toBe(0)

	// Templates of earlier releases also contain the results.
	const nodes = film.nodes.map(({ id, x, y, ...node }) => ({ ...node, tempId: id, relX: x, relY: y }))
	const edges = film.edges.map(({ sourceId, targetId }) => ({ sourceTempId: sourceId, targetTempId: targetId }))
	const old = placeMacro(readMacro({ nodes, edges })!, empty).board
	// Comparing the whole lists also shows that reading an old template drops the same nodes as
	// saving does.
	expect(old.nodes.map(({ data }) => data)).toEqual(inserted.nodes.map(({ data }) => data))
})

test('a file that lacks almost everything can be drawn, inserted and saved', () => {
	for (const value of [null, 7, {}, { nodes: 'none' }]) expect(readMacro(value)).toBeUndefined()
	// The `null` is skipped and the other three become nodes, with defaults for whatever is
	// missing or of the wrong type.
	const records = [null, { label: 5, relX: 'a' }, {}, { tempId: 'b' }]
	const macro = readMacro({ tags: 'x', nodes: records, edges: [{}, null] })!
	// The three nodes lie on one spot with the default width, so the bounds are as wide as one
	// node. An unusable `relX` that got through would spoil this number.
	expect(boundsOf(macro.nodes.map((node) => ({ x: node.relX, y: node.relY, ...node })))).toMatchObject({ width: 240 })
	const { nodes } = placeMacro(macro, { nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }).board
	expect(nodes.map(({ label, width, parentId }) => [typeof label, width, parentId])).toEqual(
		Array(3).fill(['string', 240, undefined]),
	)
	// Two of the records have no `tempId`, which must not give their nodes the same id.
	expect(new Set(nodes.map(({ id }) => id)).size).toBe(3)
})

test('the file of a whole board becomes a template of it', () => {
	const macro = readMacroFile(JSON.stringify(board))!
	const { nodes, edges } = placeMacro(macro, { nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }).board
	expect(nodes.map(({ x, y }) => [x, y])).toEqual([
		[300, 200],
		[40, 60],
		[200, 60],
		[10, 20],
		[200, 300],
	])
	// Both edges stay, since the whole board is taken and no edge loses an end.
	expect(edges).toHaveLength(2)
})

test('what there is no room for is not said to be saved, and the others stay', () => {
	const macro = macroFromSelection(board, ['free'], texts)!
	saveOwnMacro(macro)
	vi.spyOn(console, 'error').mockImplementation(() => {})
	// The spy sits on the prototype, because assigning to a property of `localStorage` itself
	// would store an item instead.
	vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
		throw new DOMException('full', 'QuotaExceededError')
	})
	// The new id makes this an addition, so the list to be written would hold both templates.
	expect(() => saveOwnMacro({ ...macro, id: 'other' })).toThrow('The template was not saved')
	// Loading passes each entry through `readMacro`, so the expected template has to go through it
	// as well.
	expect(loadOwnMacros()).toEqual([readMacro(macro)])
})
