// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, DEFAULT_LAYERS } from '#shared'

const holders = vi.hoisted(() => new Set<() => unknown>())
vi.mock('../../core/heldFiles', () => ({ holdFiles: (held: () => unknown) => holders.add(held) }))

const node = (id: string, data = {}): CanvasNode => {
	return { id, type: 'note', label: id, x: 0, y: 0, width: 9, height: 9, layerId: 'layer-main', data }
}
const clipboard = new Map<string, string>()
function use(type: 'copy' | 'cut' | 'paste'): void {
	const clipboardData = {
		getData: (mime: string) => clipboard.get(mime) ?? '',
		setData: (mime: string, text: string) => clipboard.set(mime, text),
	}
	document.body.dispatchEvent(Object.assign(new Event(type, { bubbles: true, cancelable: true }), { clipboardData }))
}

/** The app as it has just been started: only the clipboard is as before. */
async function start() {
	vi.resetModules()
	holders.clear()
	const { setBoard, setSelectedNodeIds, useCanvas } = await import('../store')
	const { followClipboard } = await import('./clipboard')
	const { restartHistory } = await import('./steps')
	const { useWorkspace } = await import('./useWorkspace')
	useWorkspace.setState({ isOpen: true })
	const running = new AbortController()
	followClipboard(running.signal)
	return {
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

beforeEach(() => void vi.stubGlobal('matchMedia', () => ({ matches: true })))

test('what was cut is moved once: two boards never share it, nor after a restart', async () => {
	const first = await start()
	first.open(node('a'))
	use('cut')
	first.open()
	use('paste')
	expect(first.ids()).toEqual(['a'])
	first.open()
	use('paste')
	expect(first.ids()).toEqual([expect.not.stringMatching(/^a$/)])
	first.end()

	const second = await start()
	second.open()
	use('paste')
	expect(second.ids()).toEqual([expect.not.stringMatching(/^a$/)])
	second.end()
})

test('files of what can still be pasted are held, whichever board is open', async () => {
	const { open, end } = await start()
	open(node('a', { assetUrl: 'vellora-asset://asset/cat.png' }))
	use('cut')
	open(node('b'))
	expect(JSON.stringify(Array.from(holders, (held) => held()))).toContain('cat.png')
	end()
})
