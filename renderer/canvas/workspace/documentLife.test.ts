// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Board, type BoardChanges, type CanvasNode, layChanges } from '#shared'
import type { PushListener } from '../../core/pageBridge'
import { historyStatus } from '../history/historyStatus'
import { setCamera, setNodes, useCamera, useCanvas } from '../store'
import { arrangeNodes } from './actions/arrangeNodes'
import { newEdge } from './actions/place'
import { undo } from './actions/undo'
import { type DocumentLife, keepOpenFor, startDocumentLife } from './documentLife'
import { edit } from './steps'
import { useWorkspace } from './useWorkspace'

const LAYER = { id: 'l', name: 'Base', visible: true, locked: false, color: '#fff' }
const node = (id: string, x = 0): CanvasNode => {
	return { id, type: 'note', label: id, x, y: 0, width: 9, height: 9, layerId: 'l', data: {} }
}
const board = (...nodes: CanvasNode[]): Board => ({ nodes, edges: [], layers: [LAYER], activeLayerId: 'l' })

/** The boards in the main process. Calls in `held` are answered when the test releases them. */
let files: Map<string, Board | Error>
/**
 * Entries such as `load b` or `save a: a5,c`, in the order of the calls. The number after a node's
 * id is its x, left out when it is 0.
 */
let calls: string[]
/**
 * A list makes calls of that kind wait in it. Without one they are answered at once.
 */
let held: { save?: (() => void)[]; load?: (() => void)[] }
let isDiskFull: boolean
let listeners: Set<[channel: string, listener: PushListener]>
let life: DocumentLife

/** The boards that were loaded or saved with a name. Changes are only accepted for the last one. */
let named: Map<string, Board>
/**
 * The version that is newest at present. Changes must follow it by name, unless they are marked
 * `isLast`.
 */
let last: { canvasId: string; name?: string } | undefined

/**
 * What a call says about itself besides the board. `answer` takes these fields off, so that they
 * don't end up in a file.
 */
interface Origin {
	canvasId: string
	savedBy?: string
	basedOn?: number
	clear?: boolean
	openedAs?: string
	savedAs?: string
	follows?: string
	isLast?: boolean
}
type Input = Origin & (Board | BoardChanges)

/**
 * Plays the main process: a load returns the file, `save` replaces it, and `saveChanges` lays
 * changes over a version known by name. A save that was overtaken is refused with `success:
 * false`, and an accepted one is announced to the listeners.
 */
async function answer([, name]: string[], [input]: [Input]) {
	// A copy, as a real bridge between processes would make, so that no later change in the page
	// reaches the stored boards.
	const { canvasId, savedBy, basedOn, clear = false, ...origin } = structuredClone(input)
	const { openedAs, savedAs, follows, isLast, ...sent } = origin
	if (name !== 'load' && name !== 'save' && name !== 'saveChanges') return null
	const kind = name === 'load' ? 'load' : 'save'
	const wait = () => new Promise<void>((go) => (held[kind] ? held[kind].push(go) : go()))
	const keep = (as: string | undefined, board: Board) => void (as && named.set(as, board))
	if (name === 'load') {
		calls.push(`load ${canvasId}`)
		await wait()
		const file = files.get(canvasId)
		if (file instanceof Error) throw file
		if (openedAs && file) last = { canvasId, name: openedAs }
		if (file) keep(openedAs, file)
		return structuredClone(file ?? null)
	}
	const isNext = () => last?.canvasId === canvasId && last.name === follows
	// Changes marked `isLast` needn't follow the newest version. If they don't, they are laid over
	// the file as it is now.
	const under = isNext() || !isLast ? named.get(follows!)! : (files.get(canvasId) as Board)
	const saved = name === 'save' ? (sent as Board) : layChanges(under, sent as BoardChanges)
	keep(savedAs, saved)
	// Recorded before the wait and the checks, so saves that are held, refused or fail are listed
	// too.
	calls.push(`save ${canvasId}: ${saved.nodes.map(({ id, x }) => `${id}${x || ''}`)}`)
	await wait()
	const old = files.get(canvasId)
	const written = old && 'updatedAt' in old ? old.updatedAt : undefined
	// Asked again after the wait, because another save may have come first in the meantime.
	if (name === 'saveChanges' && !isNext() && !isLast) return { success: false }
	if (basedOn !== undefined && written && basedOn !== written) return { success: false }
	// Set before the full disk throws, as is the file below: the board counts as known although
	// the caller gets an error. Nothing is announced in that case.
	last = { canvasId, name: savedAs }
	// Only a save by another window makes the board newer than the one that this window knows.
	const updatedAt = savedBy === 'another window' ? (written ?? 0) + 1 : written
	files.set(canvasId, { ...saved, updatedAt })
	if (isDiskFull) throw Object.assign(new Error('ENOSPC'), { code: 'INTERNAL' })
	tell({ canvasId, clear, savedBy })
	return { success: true }
}

function tell(change: object): void {
	// Goes through a copy, because a listener may add or remove others while it runs.
	for (const [channel, listener] of [...listeners]) if (channel === 'canvas:changed') listener({}, change)
}

/**
 * Names no version that it follows or is based on, so it is accepted whatever was saved before.
 */
const saveElsewhere = (canvasId: string, saved: Board, clear = false) =>
	answer(['canvas', 'save'], [{ canvasId, savedBy: 'another window', clear, ...saved }])
/**
 * Answers the waiting calls in the order in which they came. Emptying `held` ends the waiting for
 * both kinds, so later calls are answered at once.
 */
const release = (name: 'load' | 'save') => {
	for (const go of held[name] ?? []) go()
	held = {}
}
const shown = () => useCanvas.getState().nodes.map(({ id, x }) => `${id}${x || ''}`)
/**
 * The async variant also lets promises settle between timers, which loads and saves depend on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(async () => {
	// Must come before `startDocumentLife`, or its timers would run in real time and `pass`
	// wouldn't move them.
	vi.useFakeTimers()
	vi.spyOn(console, 'error').mockImplementation(() => {})
	files = new Map([
		['a', board(node('a'))],
		['b', board(node('b'))],
	])
	listeners = new Set()
	named = new Map()
	last = undefined
	isDiskFull = false
	held = {}
	globalThis.pageBridge = {
		channels: {
			invoke: (_channel: string, { args: [path, input] }: { args: Parameters<typeof answer> }) => answer(path, input),
			send: () => {},
			on: (...entry: [string, PushListener]) => listeners.add(entry),
			// The set holds pairs, which are new arrays each time, so the entry is found by its
			// function.
			removeListener(...[, removed]: [string, PushListener]) {
				for (const entry of listeners) if (entry[1] === removed) listeners.delete(entry)
			},
		},
	} as unknown as typeof globalThis.pageBridge
	life = startDocumentLife()
	calls = []
	await life.openCanvas('a')
	// Opening the canvas leads to one save of its own. It is awaited and cleared here, so that the
	// tests' lists hold only what they cause themselves.
	await pass(500)
	expect(calls).toEqual(['load a', 'save a: a'])
	calls = []
})

afterEach(() => {
	life.end()
	vi.useRealTimers()
})

test('an edit just before a switch is saved in its own canvas, and undo never brings that one back', async () => {
	edit({ nodes: [node('a', 5)] })
	await life.openCanvas('b')
	// No time passes in this test, so the save can't come from the autosave: the switch itself
	// makes it, and before it loads.
	expect(calls).toEqual(['save a: a5', 'load b'])
	expect(shown()).toEqual(['b'])
	expect(undo()).toBe(false)
})

test('what is under way for its nodes ends before a canvas is left, and is saved there', async () => {
	const order = async () => {
		await new Promise((resolve) => setTimeout(resolve, 1000))
		edit({ nodes: [node('a', 5)] })
	}
	void keepOpenFor(order())
	const switched = life.openCanvas('b')
	await pass(900)
	// The order takes 1000 ms. At 900 ms even the load of `b` has to wait, because the edit that
	// is still to come belongs to `a`.
	expect(calls).toEqual([])
	await pass(100)
	await switched
	expect(calls).toEqual(['save a: a5', 'load b'])
	expect(shown()).toEqual(['b'])
})

test('a canvas shows again what it showed when it was left', async () => {
	const view = { x: -4000, y: 70, zoom: 0.5 }
	setCamera(view)
	await life.openCanvas('b')
	// If both canvases had the same view, the last check would prove nothing.
	expect(useCamera.getState()).not.toEqual(view)
	await life.openCanvas('a')
	expect(useCamera.getState()).toEqual(view)
})

test('a switch while nodes glide to their new places saves where they end up, and leaves the next canvas alone', async () => {
	// With `matches` false the nodes glide instead of jumping, so the switch 100 ms later falls
	// into the middle of the movement.
	vi.stubGlobal('matchMedia', () => ({ matches: false }))
	edit({ nodes: [node('a'), { ...node('c'), y: 300 }], edges: [newEdge({ sourceId: 'a', targetId: 'c', color: '' })] })
	arrangeNodes()
	await pass(100)
	await life.openCanvas('b')
	// These are the final places, the same that the next test finds after the full time, and not
	// those reached after 100 ms.
	expect(calls).toEqual(['save a: a-64,c65', 'load b'])
	await pass(1000)
	expect(shown()).toEqual(['b'])
	expect(undo()).toBe(false)
})

test('what another window saves while nodes glide to their new places is a step of its own', async () => {
	vi.stubGlobal('matchMedia', () => ({ matches: false }))
	const nodes = [node('a'), { ...node('c'), y: 300 }]
	edit({ nodes, edges: [newEdge({ sourceId: 'a', targetId: 'c', color: '' })] })
	await pass(500)
	arrangeNodes()
	await pass(100)
	await saveElsewhere('a', board(...nodes, node('theirs')))
	await pass(1000)
	// The other window's save ends the glide at its final places first. The first undo therefore
	// takes back only `theirs`, and the second the arrangement.
	expect(shown()).toEqual(['a-64', 'c65', 'theirs'])
	undo()
	expect(shown()).toEqual(['a-64', 'c65'])
	undo()
	expect(shown()).toEqual(['a', 'c'])
})

test('a switch that is overtaken leaves the newer canvas alone', async () => {
	const slow = life.openCanvas('b')
	// The later call wins although the earlier one is awaited too. The edit below then shows that
	// nodes and canvas id still belong together: it is saved in `a`.
	await Promise.all([life.openCanvas('a'), slow])
	expect(shown()).toEqual(['a'])
	setNodes([node('a', 1)])
	await pass(500)
	expect(calls.at(-1)).toBe('save a: a1')
})

test('what lands in a canvas while the next one is still being read is saved in its own', async () => {
	held.load = []
	const opening = life.openCanvas('b')
	await pass(100)
	// The switch has begun, but the store still holds the board of `a` until the load is answered.
	setNodes([node('a', 1)])
	release('load')
	await opening
	await pass(500)
	expect(shown()).toEqual(['b'])
	expect(files.get('a')).toMatchObject({ nodes: [{ id: 'a', x: 1 }] })
})

test('who types without a pause is saved all the same', async () => {
	// A key every 100 ms never leaves the pause that an autosave waits for. Saves come every 2
	// seconds all the same, at keys 20 and 40; the last ten keys are still unsaved when the loop
	// ends.
	for (let key = 1; key <= 50; key++) {
		setNodes([node('a', key)])
		await pass(100)
	}
	expect(calls).toEqual(['save a: a20', 'save a: a40'])
})

test('what the disk did not take is known to the main process: another window may change it', async () => {
	isDiskFull = true
	edit({ nodes: [node('a', 1)] })
	await pass(500)
	isDiskFull = false
	await saveElsewhere('a', board(node('a', 2)))
	await pass(500)
	// The other window's board is taken over, and the list below shows that the failed save isn't
	// sent again over it.
	expect(shown()).toEqual(['a2'])
	expect(calls).toEqual(['save a: a1', 'save a: a2', 'load a'])
})

test('a window that closes saves at once, also what is already on its way', async () => {
	held.save = []
	setNodes([node('a', 1)])
	await pass(500)
	window.dispatchEvent(new Event('pagehide'))
	// The first save is still unanswered when the page closes, so the same board is sent a second
	// time instead of relying on it.
	expect(calls).toEqual(['save a: a1', 'save a: a1'])
})

test('a board that cannot be read is never saved over, and opens once it can', async () => {
	files.set('b', new Error('no rights'))
	const opening = life.openCanvas('b')
	await pass(100)
	expect(useWorkspace.getState()).toMatchObject({ isOpen: false, hasLoadFailed: true })
	// The store can still be changed while no board is open. Neither closing the page nor the
	// autosave may write this, or the unreadable file would be lost.
	setNodes([node('lost')])
	window.dispatchEvent(new Event('pagehide'))
	await pass(1000)
	expect(calls.filter((call) => call.startsWith('save'))).toEqual([])
	files.set('b', board(node('b')))
	// Nobody calls `openCanvas` again: the load is repeated by itself within this time.
	await pass(5000)
	await opening
	expect(shown()).toEqual(['b'])
	expect(useWorkspace.getState()).toMatchObject({ isOpen: true, hasLoadFailed: false })
})

test('the echoes of two saves under way leave a newer edit alone', async () => {
	// Both saves are answered only after the third edit, so their announcements carry boards older
	// than the one shown.
	held.save = []
	for (const x of [1, 2]) {
		edit({ nodes: [node('a', x)] })
		await pass(500)
	}
	edit({ nodes: [node('a', 3)] })
	release('save')
	await pass(10)
	expect(shown()).toEqual(['a3'])
	await pass(500)
	expect(calls.at(-1)).toBe('save a: a3')
	// A load would mean that the window took its own saves for those of another. The undo below
	// shows that the steps are whole as well.
	expect(calls.filter((call) => call.startsWith('load'))).toEqual([])
	undo()
	expect(shown()).toEqual(['a2'])
})

test('what another window saved can be undone; when that one cleared the board, it cannot', async () => {
	await saveElsewhere('a', board(node('a'), node('new')))
	await pass(10)
	expect(shown()).toEqual(['a', 'new'])
	await pass(500)
	// Only the other window's save, because this one has no changes.
	expect(calls.filter((call) => call.startsWith('save a'))).toHaveLength(1)
	undo()
	expect(shown()).toEqual(['a'])
	// The third argument marks the save as a clearing, which empties the history instead of adding
	// a step.
	await saveElsewhere('a', board(), true)
	await pass(10)
	expect(shown()).toEqual([])
	expect(historyStatus.get()).toEqual({ canUndo: false, canRedo: false })
})

test('an edit that was not saved yet and one of another window both stay', async () => {
	await saveElsewhere('a', board(node('a'), node('b'), node('c')))
	await pass(500)
	const [, b, c] = useCanvas.getState().nodes
	// Against the saved board this removes `a`, moves `b` to 7 and adds `mine`. The other window
	// moves `c` to 8 and adds `theirs`. No record is changed by both, so all five changes must
	// survive.
	edit({ nodes: [{ ...b!, x: 7 }, c!, node('mine')] })
	held.load = []
	await saveElsewhere('a', board(node('a'), node('b'), node('c', 8), node('theirs')))
	// The autosave is due while the other window's board is being loaded.
	await pass(500)
	release('load')
	await pass(500)
	expect(shown()).toEqual(['b7', 'c8', 'theirs', 'mine'])
	expect(calls.at(-1)).toBe('save a: b7,c8,theirs,mine')
})

test('two windows that save in the same moment both keep their changes', async () => {
	held.save = []
	edit({ nodes: [node('a', 1)] })
	// Called before this window's autosave and therefore answered first. This window's save then
	// meets a board that has changed since, and its edit has to be joined with `theirs` instead of
	// replacing it.
	void saveElsewhere('a', board(node('a'), node('theirs')))
	await pass(500)
	release('save')
	await pass(500)
	expect(shown()).toEqual(['a1', 'theirs'])
	expect(files.get('a')).toMatchObject({ nodes: [{ id: 'a', x: 1 }, { id: 'theirs' }] })
})

test('the active layer chosen in another window is taken over, without a step', async () => {
	const twoLayers = { ...board(node('a')), layers: [LAYER, { ...LAYER, id: 'm' }] }
	await saveElsewhere('a', twoLayers)
	await pass(500)
	await saveElsewhere('a', { ...twoLayers, activeLayerId: 'm' })
	await pass(500)
	expect(useCanvas.getState().activeLayerId).toBe('m')
	// Two saves came from the other window, but only the added layer made a step. The second undo
	// finds nothing.
	expect([undo(), undo()]).toEqual([true, false])
})

test('a board that another window saved without layers is shown on the usual one', async () => {
	await saveElsewhere('a', { ...board(node('new')), layers: [] })
	await pass(10)
	edit({ nodes: [...useCanvas.getState().nodes, node('mine')] })
	await pass(500)
	expect(calls.at(-1)).toBe('save a: new,mine')
	// The node that came without a layer of its own board is moved to the usual one. Nothing is
	// asked of the second node, hence the empty object.
	expect(useCanvas.getState()).toMatchObject({ layers: [{ id: 'layer-main' }], nodes: [{ layerId: 'layer-main' }, {}] })
})

test('records that lack what a saved board needs are completed', async () => {
	// NaN can't be saved as a number, and a null parent is neither a text nor missing. The first
	// gets a default, and the second is removed.
	const broken = [{ id: 'n', type: 'image', x: Number.NaN, parentId: null }, node('whole')]
	const edges = [
		{ id: 'e', sourceId: 'n' },
		{ id: 'f', sourceId: 'n', targetId: 'whole', sourcePort: 'middle' },
	]
	files.set('b', { ...board(), nodes: broken, edges } as unknown as Board)
	await life.openCanvas('b')
	const { nodes, edges: kept } = useCanvas.getState()
	expect(nodes[0]).toMatchObject({ label: expect.any(String), x: 0, y: 0, width: 180, height: 320, layerId: 'l' })
	expect(nodes[0]).not.toHaveProperty('parentId')
	// Edge `e` has no target, which no default can replace, so it is dropped. Edge `f` only loses
	// its unknown port and gets the missing fields.
	expect(kept).toEqual([expect.objectContaining({ id: 'f', label: '', style: 'curved' })])
	expect(kept[0]).not.toHaveProperty('sourcePort')
})

test('in a file written by hand ids and names may be numbers, or an id stands twice', async () => {
	// Numbers become texts before ids are compared, so 2 and '2' clash and the later node gets a
	// new id. Parents and edges that name '2' mean the first.
	const file = {
		nodes: [
			{ ...node('1'), id: 1, layerId: 2 },
			{ ...node('2'), id: 2, name: 2, parentId: 1, layerId: '2' },
			{ ...node('2'), id: '2' },
		],
		edges: [{ id: 3, sourceId: 1, targetId: '2' }],
		layers: [
			{ ...LAYER, id: 1 },
			{ ...LAYER, id: 2 },
		],
		activeLayerId: 2,
	}
	files.set('b', file as unknown as Board)
	await life.openCanvas('b')
	const { nodes, edges, layers, activeLayerId } = useCanvas.getState()
	// The third node named the layer `l`, which this file doesn't have. It lands on the first
	// layer, '1', and not on the active one, '2'.
	expect(nodes).toMatchObject([
		{ id: '1', layerId: '2' },
		{ id: '2', name: '2', parentId: '1', layerId: '2' },
		{ id: expect.stringMatching(/^node-/), layerId: '1' },
	])
	expect(edges).toMatchObject([{ id: '3', sourceId: '1', targetId: '2' }])
	expect([...layers.map(({ id }) => id), activeLayerId]).toEqual(['1', '2', '2'])
})
