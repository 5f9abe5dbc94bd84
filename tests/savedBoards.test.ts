// @vitest-environment jsdom
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Board, CanvasNode, Push } from '#shared'
import type { CallContext } from '../main/ipc/procedures'
import { ipcClient } from '../renderer/core/ipcClient'
import { createSharedBoard } from '../renderer/frame/windows/sharedBoard'
import { answerPages } from './answerPages'

/**
 * Checks that the board in the file and the boards in the windows stay the same when saves are
 * lost, overlap or meet a restart. Windows made by `createSharedBoard` talk through `answerPages`
 * to the real `canvasRouter`, which writes into a temporary folder. The tests disturb that path
 * through three shared variables: `fault` acts on a save of changes, `readingDelay` on a load, and
 * `tell.windows` on the messages to the windows. `beforeEach` resets all three before it starts
 * the main process.
 */
const tell = vi.hoisted(() => ({ windows: (..._push: never) => {} }))
// Vitest moves this mock above the imports, so `tell` has to be hoisted too. `tell.windows` is
// looked up at each call, which lets a test exchange it later.
vi.mock('../main/ipc/push', () => ({ broadcast: (...push: never) => tell.windows(...push) }))

const root = process.env.VELLORA_USER_DATA!
const ofWindow: CallContext = { senderId: 1 }
const layer = { id: 'l', name: 'Base', visible: true, locked: false, color: '#fff' }
const node = (id: string, x = 0): CanvasNode => {
	return { id, type: 'note', label: id, x, y: 0, width: 9, height: 9, layerId: 'l', data: {} }
}

let pages: ReturnType<typeof answerPages>
let folder: string
/** What happens to the next changes that a window saves. */
let fault: ((arrive: () => Promise<unknown>) => unknown) | undefined
/** Delays the answer to a window that loads the board. */
let readingDelay: (() => Promise<unknown>) | undefined

/** Starts the main process again with the same files. */
async function startMain(): Promise<void> {
	// The import that follows then loads the router anew, without anything that the old one kept
	// in memory. Open windows live on and just get new answers.
	vi.resetModules()
	const { canvasRouter } = await import('../main/features/canvas/canvasRouter')
	const { load, save, saveChanges } = canvasRouter
	pages.answer({
		canvas: {
			load: async (input) => {
				const board = await load.handle([input], ofWindow)
				// The wait comes after the reading, so the window can receive a board that is out
				// of date by then.
				await readingDelay?.()
				return board
			},
			save: (input) => save.handle([save.schema!.parse(input) as typeof input], ofWindow),
			saveChanges: async (input) => {
				const arrive = async () =>
					await saveChanges.handle([saveChanges.schema!.parse(input) as typeof input], ofWindow)
				// Cleared before it is used, so a fault hits a single call and the window's next
				// attempt gets through. Calls of `save` are never disturbed.
				const happens = fault
				fault = undefined
				return (await (happens ? happens(arrive) : arrive())) as { success: boolean }
			},
		},
	})
}

const file = (): Board => JSON.parse(readFileSync(join(folder, 'canvas-c.json'), 'utf8'))
const add = (id: string) => (board: Board) => ({ ...board, layers: [layer], nodes: [...board.nodes, node(id)] })

async function openWindow() {
	const window = createSharedBoard('c')
	window.start()
	await vi.waitFor(() => expect(window.store.getState().loaded).toBe(true))
	return { ...window, nodes: () => window.store.getState().board.nodes }
}

beforeEach(async () => {
	vi.spyOn(console, 'error').mockImplementation(() => {})
	folder = mkdtempSync(join(root, 'run-'))
	// Must be set before `startMain`, which loads the modules that use the folder.
	process.env.VELLORA_USER_DATA = folder
	fault = readingDelay = undefined
	pages = answerPages({ telemetry: { reportError: () => undefined } } as never)
	tell.windows = ((...push: Push) => pages.push(...push)) as never
	await startMain()
	return () => rmSync(folder, { recursive: true, force: true })
})

type Window = Awaited<ReturnType<typeof openWindow>>
function loseSave({ commit }: Window): void {
	// This save never arrives and is never answered, so waiting for `commit` could hang the test.
	fault = () => new Promise(() => {})
	void commit(add('lost'))
}
const tellNobody = () => (tell.windows = () => {})

/** `happens` returns the window in which the user continues. */
test.each<[what: string, happens: (window: Window) => Promise<Window>, saves: string[]]>([
	['nothing', async (window) => window, ['saveChanges']],
	['a restart of the window', openWindow, ['save']],
	[
		'the death of a main process that had yet to write the last save',
		async (window) => {
			loseSave(window)
			await startMain()
			return window
		},
		['saveChanges', 'save'],
	],
	[
		'a message that is lost',
		async (window) => {
			loseSave(window)
			return window
		},
		['saveChanges', 'save'],
	],
	[
		'a save of another window, of which this one has not heard',
		async (window) => {
			tellNobody()
			await (await openWindow()).commit(add('theirs'))
			return window
		},
		['saveChanges', 'save'],
	],
	[
		'a save of somebody who sends no changes',
		async (window) => {
			tellNobody()
			await ipcClient.canvas.save.invoke({ canvasId: 'c', ...add('theirs')(file()) })
			return window
		},
		['saveChanges', 'save'],
	],
])('after %s the board is in the file as its window shows it', async (_what, happens, saves) => {
	const first = await openWindow()
	for (const id of ['a', 'b']) await first.commit(add(id))
	const window = await happens(first)
	// Counted after the event, so the calls that led up to it are not compared.
	const before = pages.asked.length
	await window.commit(add('c'))
	// A window first sends its changes alone. Where the main process can't build on them, the
	// whole board follows in a `save`. A window that has just been opened sends the whole board at
	// once.
	expect(pages.asked.slice(before).filter((name) => name.startsWith('canvas.save'))).toEqual(
		saves.map((name) => `canvas.${name}`),
	)
	expect(file().nodes).toEqual(window.nodes())
	// File and window would also be equal if both had lost a node, so the nodes are checked by
	// name too.
	expect(window.nodes().map(({ id }) => id)).toEqual(expect.arrayContaining(['a', 'b', 'c']))
})

test('both of two overlapping saves stay when the board that is read for one lacks the other', async () => {
	const window = await openWindow()
	// The window doesn't learn of `theirs`, so its next saves start from an outdated board.
	tellNobody()
	await (await openWindow()).commit(add('theirs'))
	let readings = 0
	let saves: Promise<boolean>[] = []
	// The order in which the two windows load the board isn't fixed.
	readingDelay = async () => {
		// The second reading is held back until one of the saves is done, so its board lacks that
		// save. `saves` is filled by then, because a load is answered asynchronously. Racing an
		// empty list would never end.
		if (++readings === 2) await Promise.race(saves)
	}
	saves = ['a', 'b'].map((id) => window.commit(add(id)))
	await Promise.all(saves)
	expect(
		file()
			.nodes.map(({ id }) => id)
			.sort(),
	).toEqual(['a', 'b', 'theirs'])
	expect(window.nodes()).toEqual(file().nodes)
})

test('a save that succeeds right after the board of another window was read is not undone', async () => {
	// Each round lets the save succeed one microtask later after the reading, from 0 to 11, to hit
	// every moment in that span.
	for (let turns = 0; turns < 12; turns++) {
		const window = await openWindow()
		const saves = [{ success: false }, { success: true }, { success: true }]
		let read = () => {}
		const isRead = new Promise<void>((resolve) => {
			read = resolve
		})
		const answer = async () => {
			const outcome = saves.shift()!
			// One outcome left means that this is the second answer. The first has failed, which
			// makes the window read the board, and the second waits for that reading.
			if (saves.length === 1) {
				await isRead
				for (let turn = 0; turn < turns; turn++) await undefined
			}
			return outcome
		}
		pages.answer({
			canvas: {
				load: async () => {
					read()
					return { ...add('theirs')({ nodes: [], edges: [], layers: [] }), updatedAt: 2 }
				},
				save: answer,
				saveChanges: answer,
			},
		})
		await Promise.all(['a', 'b'].map((id) => window.commit(add(id))))
		expect(window.nodes().map(({ id }) => id)).toEqual(expect.arrayContaining(['a', 'b', 'theirs']))
		// Puts the real router back in place of these answers, since the next round opens a window
		// again.
		await startMain()
	}
})

test.each([1, 2, 3])('two windows agree whatever happens to them: %s', async (seed) => {
	let state = seed
	const random = (below: number) => {
		// The same seed gives the same numbers, though not the same timing. From seed 1 the state
		// becomes 48271, and `random(12)` gives 7. The products stay far below 2^53, so they are
		// exact.
		state = (state * 48_271) % 2_147_483_647
		return state % below
	}
	const windows = [await openWindow(), await openWindow()]
	// In the first case the change is not saved, in the second it is. The window sees an error
	// both times and can't tell which it was.
	const faults = [
		() => Promise.reject(new Error('Never arrived')),
		async (arrive: () => Promise<unknown>) => {
			await arrive()
			throw new Error('Never answered')
		},
	]
	for (let step = 0; step < 150; step++) {
		// `random(5)` is drawn again for each node, so one edit may touch several nodes or none.
		const edits: ((nodes: CanvasNode[]) => CanvasNode[])[] = [
			(nodes) => [...nodes, node(`n${step}`)],
			(nodes) => nodes.map((one, index) => (index === random(5) ? { ...one, x: step } : one)),
			(nodes) => nodes.filter((_, index) => index !== random(5)),
			(nodes) => nodes.toSorted((a, b) => a.x - b.x || a.id.localeCompare(b.id)),
		]
		if (random(12) === 0) fault = faults[random(2)]
		if (random(20) === 0) await startMain()
		const change = edits[random(4)]!
		const saved = windows[random(2)]!.commit((board) => ({ ...board, layers: [layer], nodes: change(board.nodes) }))
		// About a third of the saves are not awaited, so later edits and restarts overlap with
		// them.
		if (random(3) > 0) await saved
	}
	// A fault that no save has used up yet would otherwise hit the final ones.
	fault = undefined
	for (const [index, { commit }] of windows.entries()) await commit(add(`last${index}`))
	// The other window hears of the last save by a message, which may come later.
	await vi.waitFor(() => {
		for (const { nodes } of windows) expect(nodes()).toEqual(file().nodes)
	})
	expect(file().nodes.map(({ id }) => id)).toEqual(expect.arrayContaining(['last0', 'last1']))
})
