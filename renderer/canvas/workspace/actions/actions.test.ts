// @vitest-environment jsdom
import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode } from '#shared'
import { DEFAULT_LAYERS } from '#shared'
import { answerConfirm } from '../../../ui/confirm'
import { historyStatus } from '../../history/historyStatus'
import { getNodeDef, registerNodeDef } from '../../registry/nodeRegistry'
import {
	setCamera,
	setSelectedEdgeId,
	setSelectedNodeIds,
	useCamera,
	useCanvas,
	useCanvasBox,
	useView,
} from '../../store'
import { focusNode } from '../../view/camera'
import { restartHistory } from '../steps'
import { useWorkspace } from '../useWorkspace'
import { addNextStep, quickAddNode, spawnResultNode } from './addNodes'
import { applyStylePreset, dropStylePreset } from './applyStyle'
import { arrangeNodes, finishArranging } from './arrangeNodes'
import { changeNode, changeNodeData, clearCanvas, deleteEdge, deleteNode, deleteSelection } from './changeBoard'
import { connectNodes } from './connectNodes'
import { ungroupSelected, wrapSelected } from './containers'
import { duplicateNode, duplicateSelection } from './duplicateNodes'
import { insertMacro } from './insertMacro'
import { endDrag, moveNode } from './moveNodes'
import { fitViewAndSay, showNode } from './moveView'
import { openLibraryFor } from './openPanels'
import { undo } from './undo'

/**
 * The label is the id, so toasts in the tests name nodes by their ids. `more` is spread last and
 * can replace any default, such as the size of 100 by 100.
 */
const node = (id: string, x: number, y: number, more: Partial<CanvasNode> = {}): CanvasNode => {
	const size = { width: 100, height: 100 }
	return { id, type: 'note', label: id, x, y, ...size, layerId: 'layer-main', data: {}, ...more }
}
const edge = (id: string, sourceId: string, targetId: string): CanvasEdge => {
	return { id, sourceId, targetId, label: '', color: '', animated: true, style: 'curved' }
}
/**
 * Reads the store anew on each call, because an edit puts new node objects in place of the old
 * ones.
 */
const found = (id: string) => useCanvas.getState().nodes.find((one) => one.id === id)
const ids = () => useCanvas.getState().nodes.map(({ id }) => id)
const toast = () => useWorkspace.getState().toast

// The places of members count from their parent: `framed` at 50, 50 in a frame at 1000, 0 stands
// at 1050, 50 on the canvas. The group lies at 0, 0, so for its members both places are the same.
beforeEach(() => {
	// Toasts are compared with their English texts, so the locale must not depend on the machine.
	localStorage.setItem('vellora:locale', 'en-US')
	// jsdom has no `matchMedia`. The stub answers each query with a match.
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	useCanvas.setState({
		nodes: [
			node('group', 0, 0, { type: 'group', width: 300, height: 200 }),
			node('a', 16, 16, { parentId: 'group' }),
			node('b', 140, 16, { parentId: 'group' }),
			node('frame', 1000, 0, { type: 'frame', width: 400, height: 300 }),
			node('framed', 50, 50, { parentId: 'frame', type: 'prompt' }),
			node('free', 500, 0, { type: 'image' }),
		],
		edges: [edge('ab', 'a', 'b'), edge('free-a', 'free', 'a')],
		layers: [...DEFAULT_LAYERS],
		activeLayerId: 'layer-main',
	})
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	// Comes after the board is set up, so that undo leads back to this board and no further.
	restartHistory()
})

/**
 * Plays a whole drag. `x` and `y` count from the parent the node has at the start, while
 * `framePatch` holds the place after the drop: -500 in the frame at 1000 is 500 on the canvas.
 */
const dropAt = (id: string, x: number, y: number, framePatch?: Parameters<typeof endDrag>[1]) => {
	moveNode(id, x, y)
	endDrag(id, framePatch)
}
/**
 * The question must be open before it can be answered, so the call isn't awaited here. The test
 * awaits what it returned.
 */
const clearAndConfirm = () => {
	const cleared = clearCanvas()
	answerConfirm(true)
	return cleared
}
const preset = { id: 'noir', name: 'Noir', positivePrompt: 'dark' }
/**
 * Incomplete on purpose: the node has neither label nor place, and the edge has no target. The
 * checks on saved records below would catch such gaps if they reached the board.
 */
const template = { id: 't', name: 'T', nodes: [{ tempId: '1', type: 'image' }], edges: [{ sourceTempId: '1' }] }

test('where a crowded board has no room for a whole window down, new nodes lie in sight, and none hides the last one', () => {
	// Sixty nodes of 100 px, one every 120 px, reach down to 7180. The gaps of 20 px between them
	// are too low for a new node.
	const column = Array.from({ length: 60 }, (_, index) => node(`n${index}`, 0, index * 120, { width: 2000 }))
	useCanvas.setState({ nodes: column, edges: [] })
	const places = [quickAddNode('text'), quickAddNode('text')].map((id) => found(id)!)
	for (const { y } of places) expect(y).toBeLessThan(innerHeight)
	expect(places[1]!.y).toBeGreaterThan(places[0]!.y)
})

// Each row names an action and, if it needs one, the selection it starts from. A new action that
// changes the board belongs here too.
test.each<[what: string, act: () => void | Promise<void>, selected?: string[]]>([
	['adding a node, with its wire', () => quickAddNode('text', 0, 500), ['free']],
	['the next step', () => addNextStep(found('free')!)],
	['a result', () => spawnResultNode('free', 'image', { imageUrl: 'x' })],
	['a style dropped on a node', () => dropStylePreset(JSON.stringify(preset), 550, 50)],
	['a template', () => insertMacro(template)],
	['duplicating one node', () => duplicateNode(found('free')!)],
	['duplicating the selection', duplicateSelection, ['group', 'a', 'b']],
	['deleting one node', () => deleteNode('group')],
	['deleting the selection', deleteSelection, ['group']],
	['deleting an edge', () => deleteEdge('ab')],
	['connecting', () => connectNodes('framed', 'free')],
	['renaming', () => changeNode('free', { name: 'Dusk' })],
	['grouping', () => wrapSelected('group'), ['free']],
	['ungrouping', ungroupSelected, ['group', 'frame']],
	['a drag', () => dropAt('free', 600, 400)],
	['a drag into a group', () => dropAt('free', 20, 20)],
	['a drag out of a group', () => dropAt('a', 16, 900)],
	['a drag out of a frame', () => dropAt('framed', -500, 800, { x: 500, y: 800 })],
	['arranging', arrangeNodes],
	['clearing', clearAndConfirm, ['free']],
])('%s is one undo step, and every record can be saved', async (_what, act, selected = []) => {
	// Kept by reference: an edit makes new arrays, so `!==` below proves that the action did
	// something and the undo has something to take back.
	const { nodes, edges } = useCanvas.getState()
	setSelectedNodeIds(selected)
	await act()
	finishArranging()
	const changed = useCanvas.getState()
	expect(changed.nodes !== nodes || changed.edges !== edges).toBe(true)
	for (const { label, layerId, x, y, width, height } of changed.nodes) {
		expect([typeof label, typeof layerId]).toEqual(['string', 'string'])
		// `Number.isFinite` converts nothing, so `undefined` and `NaN` fail here as well.
		expect([x, y, width, height].every(Number.isFinite)).toBe(true)
	}
	expect(changed.edges.every(({ sourceId, targetId }) => sourceId && targetId)).toBe(true)
	// One undo has to bring back the whole board and use up the history. An action that recorded
	// two steps would leave `canUndo` at `true`.
	undo()
	expect(useCanvas.getState()).toMatchObject({ nodes, edges })
	expect(historyStatus.get().canUndo).toBe(false)
})

test('what arrives late for a node joins the data it has by then, and is dropped when the node is gone', () => {
	changeNodeData('free', { prompt: 'Dusk' })
	changeNodeData('free', { status: 'active' })
	expect(found('free')?.data).toEqual({ prompt: 'Dusk', status: 'active' })
	deleteNode('free')
	const before = useCanvas.getState()
	changeNodeData('free', { status: 'completed' })
	// `toBe` asks for the same state object: data for a missing node must not even write an equal
	// copy to the store.
	expect(useCanvas.getState()).toBe(before)
	undo()
	expect(found('free')?.data).toEqual({ prompt: 'Dusk', status: 'active' })
})

test('nothing new disappears on a hidden layer, even if that is the active one', () => {
	// A copy of the default layer under another id. It is the only visible one, so the new node
	// can't land elsewhere without being hidden.
	const shown = { ...DEFAULT_LAYERS[0]!, id: 'shown' }
	useCanvas.setState({ layers: [{ ...DEFAULT_LAYERS[0]!, visible: false }, shown] })
	expect(found(quickAddNode('text', 0, 500))?.layerId).toBe('shown')
})

// With the camera at -400, `free` is in sight from 100 to 200. The slot beside it is at 500 + 100
// + 80 = 680. The place 550, 50 lies on `free` and is therefore ignored.
test('a node without a place, or with one on the node that leads to it, lies beside that, or else in the middle of what people see', () => {
	setCamera({ x: -400, y: 0, zoom: 1 })
	setSelectedNodeIds(['free'])
	expect(found(quickAddNode('text'))).toMatchObject({ x: 680, y: 0 })
	setSelectedNodeIds(['free'])
	expect(found(quickAddNode('text', 550, 50))).toMatchObject({ x: 680 })
	// Now the window shows the board from 5000, 3000 on. `free` is out of sight, so the new node
	// goes to the centre and not beside its source.
	setCamera({ x: -5000, y: -3000, zoom: 1 })
	setSelectedNodeIds(['free'])
	const centre = { x: 5000 + innerWidth / 2, y: 3000 + innerHeight / 2 }
	expect(found(quickAddNode('text'))).toMatchObject(centre)
})

// Both edges end at `a`, a member of the group, so none is left. `free` was selected too and stays
// so, because `deleteNode` takes the given node and not the selection.
test('deleting a group takes what lies in it and every edge that touches that', () => {
	setSelectedNodeIds(['group', 'free'])
	deleteNode('group')
	expect(ids()).toEqual(['frame', 'framed', 'free'])
	expect(useCanvas.getState()).toMatchObject({ edges: [], selectedNodeIds: ['free'] })
})

// `ab` and `free-a` end at members, which outlive the group. Just the wire that is added here ends
// at the group itself.
test('ungrouping removes the wires of the group itself, and no others', () => {
	connectNodes('free', 'group')
	setSelectedNodeIds(['group'])
	ungroupSelected()
	expect(useCanvas.getState().edges.map(({ id }) => id)).toEqual(['ab', 'free-a'])
})

test('a storyboard fills a small window: it has no prompt bar to leave room for', async () => {
	useCanvasBox.setState({ left: 0, top: 0, width: 1000, height: 640 })
	changeNode('free', { type: 'script', width: 900, height: 640 })
	focusNode('free')
	// Waits, because the zoom may arrive after `focusNode` has returned. `toBeCloseTo` accepts a
	// difference below 0.005.
	await vi.waitFor(() => expect(useCamera.getState().zoom).toBeCloseTo(0.79))
})

// `refTargetId` makes the difference: while it is set, fitting the view keeps the focus, and
// without it the focus ends.
test('the whole board can be shown while a reference is picked', () => {
	setSelectedNodeIds(['free'])
	useView.setState({ focusedNodeId: 'free', refTargetId: 'free' })
	fitViewAndSay()
	expect(useView.getState()).toMatchObject({ focusedNodeId: 'free', refTargetId: 'free' })
	useView.setState({ refTargetId: undefined })
	fitViewAndSay()
	expect(useView.getState().focusedNodeId).toBeUndefined()
})

test.each([
	['by key', duplicateSelection],
	['by its button', () => duplicateNode(found('group')!)],
])('a group copied %s takes along what lies in it, at its place, and is selected alone', (_how, copy) => {
	setSelectedNodeIds(['group'])
	copy()
	// Copies are added at the end of the list, the group before its members.
	const [group, ...members] = useCanvas.getState().nodes.slice(-3)
	// The group came from 0, 0, so equal coordinates mean an equal shift both ways, whatever its
	// size. The members keep 16 and 140, because they count from the copied group and move along
	// with it.
	expect(group).toMatchObject({ type: 'group', x: group!.y })
	expect(members).toMatchObject([
		{ parentId: group!.id, x: 16, y: 16 },
		{ parentId: group!.id, x: 140, y: 16 },
	])
	expect(useCanvas.getState().selectedNodeIds).toEqual([group!.id])
})

// Here the members themselves are shifted, by 24 each way: `b` goes from 140, 16 to 164, 40. The
// copy of `ab` joins the two copies, while that of `free-a` keeps `free` as its source, because
// `free` wasn't copied.
test('copies of members stay in their group', () => {
	setSelectedNodeIds(['a', 'b'])
	duplicateSelection()
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ parentId: 'group', x: 164, y: 40 })
	const [copyA, copyB] = useCanvas.getState().selectedNodeIds
	expect(useCanvas.getState().edges.slice(2)).toMatchObject([
		{ sourceId: copyA, targetId: copyB },
		{ sourceId: 'free', targetId: copyA },
	])
})

describe('a drag', () => {
	test('that leaves a frame gives it back the size it had', () => {
		dropAt('framed', -500, 800, { x: 500, y: 800 })
		expect(found('frame')).toMatchObject({ width: 400, height: 300 })
		expect(found('framed')).toMatchObject({ x: 500, y: 800 })
		// The key itself has to be gone; a `parentId` of `undefined` would fail too.
		expect(found('framed')).not.toHaveProperty('parentId')
	})

	test('from a frame onto a group joins the group', () => {
		// -980 in the frame at 1000 is 20 on the canvas, which is inside the group. The group
		// starts at 0, 0, so the place within it is 20, 20 as well.
		dropAt('framed', -980, 20, { x: 20, y: 20 })
		expect(found('framed')).toMatchObject({ parentId: 'group', x: 20, y: 20 })
		expect(toast()).toEqual({ message: 'Joined group “group”', kind: 'success' })
	})

	test('from a group into a frame joins the frame', () => {
		// `a` is dropped at 1100 on the canvas, which is 100 from the left edge of the frame.
		dropAt('a', 1100, 50, { parentId: 'frame', x: 100, y: 50 })
		expect(found('a')).toMatchObject({ parentId: 'frame', x: 100, y: 50 })
	})
})

// `b` ends at 140 + 100 = 240. Results keep 80 from it and start at 320; the second one moves down
// to 264, because the first has taken 140. The next step keeps `NEXT_STEP_GAP`, so it starts at
// 360. Its label shows that an old "Next:" is replaced and not doubled.
test('results and next steps of a grouped node stand beside it on the canvas, clear of others', () => {
	spawnResultNode('b', 'note', {})
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ x: 320, y: 140 })
	spawnResultNode('b', 'note', {})
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ x: 320, y: 264 })
	addNextStep({ ...found('b')!, label: 'Next:  b' })
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ label: 'Next: b', x: 360, y: 16 })
})

// `a` lies two levels deep, in a group within a frame, so both have to open. One undo closes both
// again.
test('a node that is shown to the person is opened up first, in one step', () => {
	changeNode('group', { parentId: 'frame', collapsed: true })
	changeNode('frame', { collapsed: true })
	showNode('a')
	expect([found('group')?.collapsed, found('frame')?.collapsed]).toEqual([false, false])
	undo()
	expect([found('group')?.collapsed, found('frame')?.collapsed]).toEqual([true, true])
})

test('a refused connection says why and adds nothing', () => {
	connectNodes('free', 'free')
	expect(toast()).toEqual({ message: 'A node cannot connect to itself', kind: 'error' })
	expect(useCanvas.getState().edges).toHaveLength(2)
})

// `framed` is a prompt and `free` a picture. Both useless wires are still added, which makes four
// edges. After the change of types a wire from `free` to `framed` is useless, but the opposite one
// would work, and the toast says so.
test('a wire that changes nothing is drawn all the same, and said to be only a line', () => {
	connectNodes('framed', 'free')
	expect(toast()).toEqual({ message: "Only a line: pictures don't read texts", kind: 'info' })
	applyStylePreset(preset, 'framed')
	expect(toast()).toEqual({ message: "Only a line: texts don't read styles", kind: 'warning' })
	expect(useCanvas.getState().edges).toHaveLength(4)
	changeNode('framed', { type: 'script' })
	changeNode('free', { type: 'video_composite' })
	connectNodes('free', 'framed')
	expect(toast()).toEqual({ message: 'Only a line. Wire it the other way round', kind: 'info' })
})

test('of the nodes of plugins, those that are drawn as our own pictures lend them', () => {
	changeNode('framed', { type: 'demo:note' })
	connectNodes('framed', 'free')
	expect(toast()).toEqual({ message: "Only a line: pictures don't read plugins' nodes", kind: 'info' })
	// The picture body in `ui` is what makes this type count as a picture. `beforeEach` doesn't
	// reset the registry, so the type stays known to later tests.
	registerNodeDef({ ...getNodeDef('image')!, type: 'demo:photo', ui: { body: { type: 'image' } } })
	changeNode('a', { type: 'demo:photo' })
	connectNodes('a', 'free')
	expect(toast()?.kind).toBe('success')
})

// The node that the library was opened for wins over the selection, which is `framed` at that
// time. The second style has no such target and goes to the selected `free`, where it reuses the
// style node.
test('a style is wired once; the next one takes its place', () => {
	openLibraryFor('free')
	setSelectedNodeIds(['framed'])
	applyStylePreset(preset)
	const style = useCanvas.getState().nodes.at(-1)!
	expect(useCanvas.getState().edges.at(-1)).toMatchObject({ sourceId: style.id, targetId: 'free' })
	expect(useCanvas.getState().selectedNodeIds).toEqual(['free'])
	expect(useWorkspace.getState().library).toBeUndefined()
	applyStylePreset({ id: 'dawn', name: 'Dawn', description: 'Pale light', useCoverAsRef: true })
	const dawn = { presetId: 'dawn', styleName: 'Dawn', positivePrompt: '', useCoverAsRef: true }
	expect(found(style.id)).toMatchObject({ label: 'Dawn', description: 'Pale light', data: dawn })
	// A label that the user wrote survives the next style, whereas "Noir" gave way to "Dawn"
	// above. `useCoverAsRef` goes back to `false`, so nothing of the former preset stays behind.
	changeNode(style.id, { label: 'Mine' })
	applyStylePreset(preset)
	expect(found(style.id)).toMatchObject({ label: 'Mine', data: { presetId: 'noir', useCoverAsRef: false } })
	expect(ids().at(-1)).toBe(style.id)
	// The drop adds a further style node below the first, but no wire: the three edges are the two
	// from the start and the one of the first style.
	dropStylePreset(JSON.stringify(preset), 550, 50)
	expect(toast()?.kind).toBe('warning')
	expect(useCanvas.getState().edges).toHaveLength(3)
	expect(useCanvas.getState().nodes.at(-1)!.y).toBeGreaterThan(style.y + style.height)
})
