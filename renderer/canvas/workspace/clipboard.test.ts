// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { type CanvasNode, DEFAULT_LAYERS } from '#shared'

/**
 * Vitest moves `vi.mock` above the imports, so the set that its factory uses must be hoisted as
 * well.
 */
const holders = vi.hoisted(() => new Set<() => unknown>())
vi.mock('../../core/heldFiles', () => ({ holdFiles: (held: () => unknown) => holders.add(held) }))

const node = (id: string, more: Partial<CanvasNode> = {}): CanvasNode => {
	return { id, type: 'note', label: id, x: 0, y: 0, width: 10, height: 10, layerId: 'layer-main', data: {}, ...more }
}
/**
 * Lives outside the modules under test, so it keeps its content when `vi.resetModules` drops their
 * state.
 */
const clipboard = new Map<string, string>()
function use(type: 'copy' | 'cut' | 'paste'): void {
	const clipboardData = {
		getData: (mime: string) => clipboard.get(mime) ?? '',
		setData: (mime: string, text: string) => clipboard.set(mime, text),
	}
	document.body.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { clipboardData }))
}

/**
 * Imports at call time, because after `vi.resetModules` each call must get new modules, with an
 * empty store and nothing remembered as cut.
 */
async function start() {
	const { setBoard, setSelectedNodeIds, useCanvas } = await import('../store')
	const { followClipboard } = await import('./clipboard')
	const { restartHistory } = await import('./steps')
	const { useWorkspace } = await import('./useWorkspace')
	useWorkspace.setState({ isOpen: true, canvasId: 'canvas' })
	// Without the abort at the end of a test, its listeners would stay on the document and answer
	// the next test's events too.
	const running = new AbortController()
	followClipboard(running.signal)
	return {
		nodes: () => useCanvas.getState().nodes,
		ids: () => useCanvas.getState().nodes.map(({ id }) => id),
		/** Selects all of it. */
		open(...nodes: CanvasNode[]) {
			setBoard({ nodes, edges: [], layers: [...DEFAULT_LAYERS] })
			setSelectedNodeIds(nodes.map(({ id }) => id))
			restartHistory()
		},
		end: () => running.abort(),
	}
}

vi.stubGlobal('matchMedia', () => ({ matches: true }))

test('what was cut is moved once: two boards never share it, nor after a restart', async () => {
	const first = await start()
	first.open(node('a'))
	use('cut')
	// The first paste keeps the id `a`, because the cut is still open. Its arrival on the board
	// ends the cut, so the second paste of the same text gets a new id.
	first.open()
	use('paste')
	expect(first.ids()).toEqual(['a'])
	first.open()
	use('paste')
	expect(first.ids()).toEqual([expect.not.stringMatching(/^a$/)])
	first.end()

	// Only the clipboard stays as it was.
	vi.resetModules()
	const second = await start()
	second.open()
	use('paste')
	expect(second.ids()).toEqual([expect.not.stringMatching(/^a$/)])
	second.end()
})

test('files of what can still be pasted are held, whichever board is open', async () => {
	const { open, end } = await start()
	open(node('a', { data: { assetUrl: 'vellora-asset://asset/cat.png' } }))
	use('cut')
	open(node('b'))
	// The open board has only `b`, so the file's name can come only from what the clipboard code
	// keeps of the cut.
	expect(JSON.stringify(Array.from(holders, (held) => held()))).toContain('cat.png')
	end()
})

test('what is pasted hides nothing, nor what lies in a group', async () => {
	const { open, nodes, end } = await start()
	const group = node('group', { type: 'group', x: -100, y: -100, width: 200, height: 200 })
	open(node('a'))
	use('copy')
	// In the middle of the view.
	open(group, node('in it', { parentId: 'group', x: 95, y: 95 }))
	use('paste')
	// A node of 10 by 10 centred on the origin begins at -5. The node in the group begins there
	// too, at -100 + 95 = -5, so the pasted one moves on by 24, to 19.
	expect(nodes().at(-1)).toMatchObject({ x: 19, y: 19 })
	end()
})
