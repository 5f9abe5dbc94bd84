// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { type CanvasNode, DEFAULT_LAYERS, type PluginManifest } from '#shared'
import { emitCanvasEvents } from '../../canvas/host-api/canvasEvents'
import { setBoard, setSelectedNodeIds, useCamera, useCanvas, useCanvasBox } from '../../canvas/store'
import { undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { subsystemsFor } from '../context/subsystemsFor'
import { canvasFacade as canvas } from './canvasFacade'
import type { CanvasSubsystems } from './canvasSubsystems'
import { templates } from './templates'
import { workflows } from './workflows'

const node = (id: string, fields: Partial<CanvasNode> = {}): CanvasNode => {
	return { id, type: 'image', label: id, x: 0, y: 0, width: 100, height: 100, layerId: 'layer-main', ...fields }
}
const edge = (sourceId: string, targetId: string) => canvas.addEdge({ sourceId, targetId })

beforeEach(() => {
	// The position of `a` is relative to its group, so it is drawn at 1050, 1050. `b` and `c` lie
	// exactly on top of each other at 0, 0.
	const nodes = [
		node('group', { type: 'group', x: 1000, y: 1000, width: 400, height: 400 }),
		node('a', { parentId: 'group', x: 50, y: 50, data: { imageUrl: 'picture' } }),
		node('b'),
		node('c'),
	]
	setBoard({ nodes, edges: [], layers: [...DEFAULT_LAYERS] })
	restartHistory()
	// jsdom lays nothing out, so the size is set by hand. The middle of the view is then 400, 300.
	useCanvasBox.setState({ left: 0, top: 0, width: 800, height: 600 })
})

test('a batch changes the board as it is now, in one step, and loses nothing that it does not name', async () => {
	canvas.addNode({ id: 'new' })
	// Without this, a later `undo` could also take back the adding of `new`.
	restartHistory()
	// The `dag` layout passes the check, but `applyPlannedOps` skips it.
	const ops = await canvas.applyOps([
		{ op: 'add_node', tempId: 't', node: { type: 'video', label: 'Film' } },
		{ op: 'add_edge', sourceId: 'new', targetId: 't' },
		{ op: 'update_node', id: 'a', patch: { data: { prompt: 'a cat' } } },
		{ op: 'layout', kind: 'dag' },
	])
	// The patch is merged into `data`: `imageUrl` stays beside the new `prompt`.
	expect(canvas.getNodeById('a')).toMatchObject({
		parentId: 'group',
		data: { imageUrl: 'picture', prompt: 'a cat' },
	})
	// The returned operation has the id that the node got on the board, and the edge that named it
	// `t` points to the same id.
	expect(ops[0]).toMatchObject({ op: 'add_node', id: canvas.getEdges()[0]!.targetId })
	undo()
	// Five nodes are the four of `beforeEach` and `new`. Node and edge of the batch vanish
	// together, which shows that it was one step.
	expect([canvas.getNodes().length, canvas.getEdges().length]).toEqual([5, 0])
	// The operations have the same form as those of agents.
	await canvas.applyOps(ops)
	// The node is looked up through the edge, so the test doesn't depend on which id it gets the
	// second time.
	expect(canvas.getNodeById(canvas.getEdges()[0]!.targetId)).toMatchObject({ type: 'video', label: 'Film' })
	undo()
	expect([canvas.getNodes().length, canvas.getEdges().length]).toEqual([5, 0])

	// The first operation would pass alone. It must not be applied, because the second one fails;
	// `[1]` in the message is the failing operation's index, counted from 0.
	const refused = canvas.applyOps([
		{ op: 'delete_node', id: 'b' },
		{ op: 'delete_node', id: 'nobody' },
	])
	await expect(refused).rejects.toThrow(/^applyOps validation failed \(1 error\(s\)\):\n {2}\[1\] unknown-node: /)
	expect(canvas.getNodeById('b')).toBeDefined()
})

test('the view goes to where a node is drawn, also inside a group', () => {
	canvas.zoomTo('a', { zoom: 2 })
	// The centre of `a` is 1000 + 50 + 50 = 1100 on both axes. With the relative position alone it
	// would be 100, and the view would miss the node.
	expect(useCamera.getState()).toMatchObject({ zoom: 2, x: 400 - 1100 * 2, y: 300 - 1100 * 2 })
	setSelectedNodeIds(['b', 'c'])
	canvas.zoomToSelection()
	// The zoom is 1 again: without the option, the 2 of the call before isn't kept. The centre of
	// both nodes is 50, 50, hence 400 - 50 and 300 - 50.
	expect(useCamera.getState()).toMatchObject({ zoom: 1, x: 350, y: 250 })
	// `c` comes later in the list and would win, but it is excluded.
	expect(canvas.findNodesAtPoint(50, 50, ({ id }) => id === 'c')?.id).toBe('b')
	// The point is inside the group too, but `a` comes later in the list.
	expect(canvas.findNodesAtPoint(1060, 1060)?.id).toBe('a')
})

test('the shortest way along the edges is found, never against them', () => {
	for (const [from, to] of ['a-b', 'b-c', 'a-c', 'c-group'].map((ends) => ends.split('-'))) edge(from!, to!)
	expect(canvas.findPath('a', 'group')).toEqual(['a', 'c', 'group'])
	expect(canvas.findPath('group', 'a')).toBeNull()
	// Equal ends are answered before the ids are looked up, so even an unknown id gives a path.
	expect(canvas.findPath('nobody', 'nobody')).toEqual(['nobody'])
})

test('a template connects its own nodes and those on the board', () => {
	const template = {
		nodes: [
			{ id: 'text', type: 'prompt' },
			{ type: 'image', id: 'picture', data: { prompt: 'a cat' } },
		],
		edges: [
			{ sourceId: 'text', targetId: 'picture' },
			{ sourceId: 'picture', targetId: 'b' },
			{ sourceId: 'picture', targetId: 'nobody' },
		],
	}
	templates.register({ id: 't', kind: 'workflow', spec: { template } })
	const [text, picture] = templates.instantiate('t') as CanvasNode[]
	// `b` is no name within the template, so it means the node on the board. The edge to `nobody`
	// is left out without an error.
	expect(canvas.getEdges().map(({ sourceId, targetId }) => [sourceId, targetId])).toEqual([
		[text!.id, picture!.id],
		[picture!.id, 'b'],
	])
	undo()
	expect(canvas.getNodes()).toHaveLength(4)
	expect(() => templates.instantiate('u')).toThrow('template "u" not registered')
})

test('what plugins ask of a canvas that is still to come is done then, as far as their trust allows', async () => {
	const warn = vi.spyOn(console, 'warn').mockReturnValue()
	const error = vi.spyOn(console, 'error').mockReturnValue()
	const manifest = (trust?: string): PluginManifest => ({ id: 'demo', name: 'Demo', version: '1.0.0', trust })
	const [safe, plain, trusted] = [manifest('safe'), manifest(), manifest('trusted')].map(subsystemsFor)
	const given = { canvas, workflow: workflows } as Partial<CanvasSubsystems>
	for (const { subsystems, wire } of [safe!, plain!]) {
		// `await` calls a `then` method if it finds one. The early canvas object must not offer
		// one, or the `await` would not give back the object itself.
		expect(await subsystems.canvas).toBe(subsystems.canvas)
		expect(subsystems.canvas.getNodes()).toBeUndefined()
		// The call is made before `wire`, so it has to be kept until the canvas is there.
		subsystems.canvas.addNode({ id: `of-${canvas.getNodes().length}` })
		wire(given)
		// A manifest without `trust` is refused here in the same way as a `safe` one.
		await expect(subsystems.workflow.run('t')).rejects.toThrow('[plugin-host] workflow.run restricted in safe-tier')
	}
	// Of the two `addNode` calls, one added its node to the four and the other is reported as
	// failed below.
	expect(canvas.getNodes()).toHaveLength(5)
	expect(warn).toHaveBeenCalledTimes(2)
	expect(error.mock.calls.map(([text]) => text)).toEqual([
		'[plugin:demo] "canvas.getNodes" was called before the canvas was there',
		'[plugin:demo] "canvas.addNode" failed',
	])
	// Both are taken before `wire`, as a plugin may do when it starts, and must work afterwards
	// without being read again.
	const { workflow: kept, canvas: late } = trusted!.subsystems
	const heard = vi.fn()
	const stops = [late.on('selection:changed', heard), late.selection.onChange(heard)]
	trusted!.wire(given)
	const stopEvents = emitCanvasEvents()
	setSelectedNodeIds(['b'])
	// One call comes through `on` and one through `selection.onChange`.
	await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(2))
	// These functions were handed out before the canvas was there, yet they must end the
	// subscriptions made later.
	for (const stop of stops) stop()
	setSelectedNodeIds(['c'])
	// Gives a delayed call time to arrive; otherwise the count could still be 2 just because it
	// was read too early.
	await Promise.resolve()
	expect(heard).toHaveBeenCalledTimes(2)
	stopEvents()
	expect(kept.run).toBe(workflows.run)
	expect(trusted!.subsystems.workflow).toBe(workflows)

	// Taken off its object, so the method has to work without `this`.
	const { setNodeVisual } = safe!.subsystems.canvas
	expect(() => setNodeVisual('b', { color: 'red', x: 1 })).toThrow('rejected non-visual fields: x (allowed: color')
	setNodeVisual('b', { color: 'red' })
	// Read from the store itself. The refused call left `x` at 0.
	expect(useCanvas.getState().nodes.find(({ id }) => id === 'b')).toMatchObject({ color: 'red', x: 0 })
})
