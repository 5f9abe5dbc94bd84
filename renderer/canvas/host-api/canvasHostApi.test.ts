// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_LAYERS } from '#shared'
import { registerNodeDef } from '../registry/nodeRegistry'
import { setBoard, setSelectedNodeIds, useCanvas } from '../store'
import { undo } from '../workspace/actions/undo'
import { restartHistory } from '../workspace/steps'
import { canvasEvents, emitCanvasEvents, expectLoadedBoard } from './canvasEvents'
import { canvasHostApi as api } from './canvasHostApi'
import { CANVAS_EVENTS } from './eventBus'

/**
 * One log for the whole run, filled by a listener on each event name. The tests therefore compare
 * the order across event names as well.
 */
const heard: string[] = []
for (const event of CANVAS_EVENTS) {
	canvasEvents.on(event, (value) => {
		// Deleted records arrive as a bare id and the others as an object with an `id`. Selection,
		// viewport and graph events have none, so `trim` leaves just their name.
		const { id = typeof value === 'string' ? value : '' } = value as { id?: string }
		heard.push(`${event} ${id}`.trim())
	})
}
emitCanvasEvents()
const events = async () => {
	// The emitter sets its timer at the first change. A timer set afterwards fires later, so the
	// events are already in the log when this resolves.
	await new Promise((resolve) => setTimeout(resolve))
	return heard.splice(0)
}

beforeEach(async () => {
	setBoard({ nodes: [], edges: [], layers: [{ ...DEFAULT_LAYERS[0]!, color: '#123456' }], activeLayerId: 'layer-main' })
	restartHistory()
	// Takes the events of the reset itself out of the log, so that a test starts with an empty
	// one.
	await events()
})

test('a plugin gives only a type and gets a whole node on the active layer', () => {
	const node = api.addNode({ type: 'image', parentId: 'x', width: Number.NaN })
	// `??` in `addNode` lets `NaN` through, so the width of 180 shows that `completeNode` replaces
	// it.
	expect(node).toMatchObject({ label: 'New Node', x: 300, y: 300, width: 180, height: 320, layerId: 'layer-main' })
	expect(node).not.toHaveProperty('parentId')
	expect(api.addNode({ id: node.id }).id).not.toBe(node.id)
})

test('a new node of a type that a plugin has defined begins as that says', () => {
	const card = { label: 'Card', description: 'Of paper', icon: 'Mail', color: '#abcdef' }
	const defaultData = { text: 'Dear …', pages: [1] }
	registerNodeDef({ ...card, type: 'demo.card', size: { width: 50, height: 60 }, defaultData })
	const node = api.addNode({ type: 'demo.card', data: { text: 'Hello' } })
	expect(node).toMatchObject({ ...card, width: 50, height: 60, data: { text: 'Hello', pages: [1] } })
})

test('an atomic batch sees its own changes, is told once and undone at once', async () => {
	const [a, b, edge] = api.runAtomic(() => {
		const [first, second] = [api.addNode({ id: 'a' }), api.addNode({ id: 'b' })]
		return [first, second, api.addEdge({ sourceId: 'a', targetId: 'b' })] as const
	})
	// No colour was given, so the edge takes that of its source's layer. That works only if node
	// `a` can already be found inside the batch.
	expect(edge.color).toBe('#123456')
	expect(await events()).toEqual([
		`node:created ${a.id}`,
		`node:created ${b.id}`,
		`edge:created ${edge.id}`,
		'graph:changed',
	])
	undo()
	expect(api.getNodes()).toEqual([])
	expect(() =>
		api.runAtomic(() => {
			throw new Error('mine')
		}),
	).toThrow('mine')
})

test('events tell of new, gone and changed records in that order, and only of what plugins can see', async () => {
	for (const id of ['a', 'b', 'c']) api.addNode({ id })
	await events()
	api.updateNode('a', { label: 'New' })
	api.deleteNode('b')
	api.addNode({ id: 'd' })
	setSelectedNodeIds(['a'])
	expect(await events()).toEqual([
		'selection:changed',
		'node:created d',
		'node:deleted b',
		'node:updated a',
		'graph:changed',
	])
	// `parentId` is not among the compared fields, so no `node:updated` follows, but the replaced
	// list still counts as a changed graph.
	api.updateNode('a', { parentId: 'c' })
	expect(await events()).toEqual(['graph:changed'])
})

test('while events are frozen, or a board is loaded, only the graph is told of', async () => {
	api.freezeEvents()
	api.addNode({ id: 'a' })
	api.setViewport({ x: 5 })
	expect(await events()).toEqual(['graph:changed'])
	api.resumeEvents()
	expectLoadedBoard()
	setBoard({ nodes: [] })
	expect(await events()).toEqual(['graph:changed'])
	// `expectLoadedBoard` silences one round of changes only, so this node is heard of without any
	// call to resume.
	api.addNode({ id: 'b' })
	expect(await events()).toEqual(['node:created b', 'graph:changed'])
	// Plugins get their events only after all of these calls.
	api.updateNode('b', { label: 'Heard' })
	// Freezing first notes the label "Heard", which therefore survives. Node `c`, the label
	// "Silent" and the viewport fall in the frozen stretch, and the deletion comes after it. All
	// of them share one `graph:changed`, because a single timer serves them.
	api.freezeEvents()
	api.addNode({ id: 'c' })
	api.updateNode('b', { label: 'Silent' })
	api.setViewport({ x: 6 })
	api.resumeEvents()
	api.deleteNode('b')
	expect(await events()).toEqual(['node:updated b', 'node:deleted b', 'graph:changed'])
})

test('a listener that throws does not keep the others from hearing', async () => {
	const log = vi.spyOn(console, 'error').mockImplementation(() => {})
	const stop = canvasEvents.on('layer:updated', () => {
		throw new Error('plugin')
	})
	const next = vi.fn()
	canvasEvents.on('layer:updated', next)
	setBoard({ layers: useCanvas.getState().layers.map((layer) => ({ ...layer, locked: true })) })
	await events()
	stop()
	expect(next).toHaveBeenCalledOnce()
	expect(log).toHaveBeenCalledWith('[plugin-canvas] "layer:updated" listener threw:', expect.any(Error))
})

test('a plugin that writes at each change lets others have their turn, and ends once it writes the same', async () => {
	const { id } = api.addNode()
	let writes = 0
	const stop = canvasEvents.on('graph:changed', async () => {
		// Moves the write out of the running `emit`, so that it sets a new timer and each turn
		// makes one write.
		await undefined
		if (writes < 100) api.updateNode(id, { label: `${Math.min(++writes, 10)} words` })
	})
	await events()
	expect(writes).toBe(1)
	for (let turn = 0; turn < 50; turn++) await events()
	// Write 10 sets "10 words" and write 11 sets the same text, which changes nothing and so
	// triggers no further event. Without that end, the 50 turns would have brought the count to
	// 51.
	expect(writes).toBe(11)
	stop()
})
