// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { Board } from '#shared'
import type { PushListener } from '../../core/pageBridge'
import { createSharedBoard, EMPTY_BOARD } from './sharedBoard'

const boardOf = (...layerIds: string[]): Board => ({
	nodes: [],
	edges: [],
	layers: layerIds.map((id) => ({ id, name: id, visible: true, locked: false, color: '#fff' })),
})
/**
 * Returns an edit that builds a new board, so the board it is given stays unchanged.
 */
const addLayer = (id: string) => (board: Board) => ({ ...board, layers: [...board.layers, ...boardOf(id).layers] })

/** The boards in the main process. */
let files: Record<string, Board | null | Error>
let activeCanvasId: string
let saves: string[]
/** If this is set, the next save comes too late, because another window has just saved this board. */
let savedJustBefore: Board | undefined
let refusal: Error | undefined
/**
 * Holds one listener per channel; a second one for the same channel would replace the first.
 */
const listeners = new Map<string, PushListener>()
const tell = (channel: string, payload: object = {}) => listeners.get(channel)?.({}, payload)

beforeEach(() => {
	files = { one: boardOf('a'), two: null }
	activeCanvasId = 'one'
	saves = []
	vi.spyOn(console, 'error').mockImplementation(() => {})
	const answers: Record<string, (input: Board & { canvasId: string; savedBy?: string }) => unknown> = {
		'canvas.manifest.get': () => ({ activeCanvasId }),
		'canvas.load': ({ canvasId }) => {
			// An `Error` stands for a file that can't be read, `null` for a canvas without a
			// stored board. The clone keeps the window from sharing objects with `files`.
			const file = files[canvasId]
			if (file instanceof Error) throw file
			return structuredClone(file)
		},
		'canvas.save': ({ canvasId, savedBy, ...board }) => {
			if (refusal) throw refusal
			// Fails one save only. The other window's board is in place before the answer, so that
			// reading again finds it and the next attempt succeeds.
			if (savedJustBefore) {
				files[canvasId] = savedJustBefore
				savedJustBefore = undefined
				return { success: false }
			}
			saves.push(`${canvasId}: ${board.layers.map(({ id }) => id)}`)
			files[canvasId] = board
			// The notice goes out before the save has returned, also to the window that saved,
			// which has to know itself by `savedBy`.
			tell('canvas:changed', { canvasId, savedBy })
			return { success: true }
		},
		// The main process only accepts whole boards, as after a restart.
		'canvas.saveChanges': () => ({ success: false }),
	}
	globalThis.pageBridge = {
		channels: {
			// The path picks the answer, such as `canvas.load`. Being async, this turns a thrown
			// error into a rejected call.
			invoke: async (_channel: string, { args: [path, [input]] }: { args: [string[], [never]] }) =>
				answers[path.join('.')]?.(input),
			on: (channel: string, listener: PushListener) => listeners.set(channel, listener),
			removeListener: (channel: string) => listeners.delete(channel),
		},
	} as unknown as typeof globalThis.pageBridge
})

async function open() {
	const shared = createSharedBoard()
	shared.start()
	// `loaded` also becomes true when the board couldn't be read, which the first test depends on.
	await vi.waitFor(() => expect(shared.store.getState().loaded).toBe(true))
	const layers = () => shared.store.getState().board.layers.map(({ id }) => id)
	return { ...shared, layers }
}

test('a board that could not be loaded is never written over', async () => {
	files.one = new Error('locked')
	const { commit, store, layers } = await open()
	await commit(addLayer('b'))
	expect(saves).toEqual([])
	// The edit isn't kept in the store either: it is still the very same empty board.
	expect(store.getState().board).toBe(EMPTY_BOARD)

	files.one = boardOf('a')
	// No notice is sent after the file became readable, so the layer `a` in the result shows that
	// the board was read again for this edit.
	await commit(addLayer('b'))
	expect(saves).toEqual(['one: a,b'])
	expect(layers()).toEqual(['a', 'b'])
})

test('edits go to the canvas that the board came from, and outside changes come in', async () => {
	const { commit, layers } = await open()
	activeCanvasId = 'two'
	// The active canvas is already `two`, but the window hasn't been told, so this edit must still
	// reach `one`.
	await commit(addLayer('b'))
	tell('canvas:activeChanged')
	await vi.waitFor(() => expect(layers()).toEqual([]))
	await commit(addLayer('c'))
	expect(saves).toEqual(['one: a,b', 'two: c'])

	files.two = boardOf('c', 'd')
	// With the window's own id in `savedBy`, this would pass for its own save.
	tell('canvas:changed', { canvasId: 'two', savedBy: 'another window' })
	await vi.waitFor(() => expect(layers()).toEqual(['c', 'd']))
})

test('a change that another window overtook is saved beside its own', async () => {
	const { commit, layers } = await open()
	savedJustBefore = boardOf('a', 'theirs')
	await commit(addLayer('mine'))
	// Both sides started from `a`; one added `theirs`, the other `mine`, and the merge keeps both.
	// `saves` has one entry, because the overtaken attempt isn't recorded.
	expect(layers()).toEqual(['a', 'theirs', 'mine'])
	expect(saves).toEqual(['one: a,theirs,mine'])
})

test('a board that is refused is gone again, and who asks hears why', async () => {
	const { change, layers } = await open()
	// This code makes `BoardCopy.save` throw; for other errors it returns `failed`.
	refusal = Object.assign(new Error('No layer id'), { code: 'VALIDATION_FAILED' })
	await expect(change(addLayer('broken'))).rejects.toThrow('No layer id')
	expect(layers()).toEqual(['a'])
	refusal = undefined
	await change(addLayer('b'))
	// `broken` is missing here, so a refused edit doesn't slip in with the next one.
	expect(saves).toEqual(['one: a,b'])
})
