// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode, JobRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { macroFromSelection } from '../../canvas/macros/buildMacro'
import { nodeById, setBoard, setSelectedNodeIds, useCanvas } from '../../canvas/store'
import { applyStylePreset } from '../../canvas/workspace/actions/applyStyle'
import { deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { duplicateSelection } from '../../canvas/workspace/actions/duplicateNodes'
import { undo } from '../../canvas/workspace/actions/undo'
import { restartHistory } from '../../canvas/workspace/steps'
import { registerNodes } from '..'
import { changePrompt } from '../overlay/promptState'
import { unwire } from '../references/unwire'
import { cancelRun, followRuns, runJobInNode, startRun } from './runs'
import { JOB_POLL_DELAY_MS } from './watchJob'

registerNodes()

let jobs: Map<string, JobRecord>
/**
 * What was ordered, in order and without the ids of job and node. Those differ with each run, and
 * without them the requests of two rounds can be compared as a whole.
 */
let asked: object[]
let stop: () => void

const url = (name: string) => `vellora-asset://asset/${name}`
const node = (id: string, type: string, data = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 180, height: 320, layerId: 'layer-main', data }
}
const wire = (sourceId: string, targetId: string): CanvasEdge => {
	return { id: `${sourceId}-${targetId}`, sourceId, targetId, label: '', color: '', animated: true, style: 'curved' }
}
const order = (id: string, type: string) =>
	void jobs.set(id, { id, type, status: 'active', progress: 0, input: {}, attempts: 0, createdAt: 1 } as JobRecord)
/**
 * Plays the worker: completes the job, then moves the clock by one polling delay so that
 * `followRuns` sees it. Callers must await it before they look at the node.
 */
const finish = (id: unknown, name: string, more = {}) => {
	const result = { assetUrl: url(name), ...more }
	jobs.set(String(id), { ...jobs.get(String(id))!, status: 'completed', result })
	return vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
}

/** Duplicates a node like Ctrl+D, and returns the id of the copy. */
function copy(id: string): string {
	setSelectedNodeIds([id])
	duplicateSelection()
	// Duplicating moves the selection to the copy, so the copy's id is read from there.
	return useCanvas.getState().selectedNodeIds[0]!
}

beforeEach(() => {
	vi.useFakeTimers()
	vi.stubGlobal('matchMedia', () => ({ matches: true }))
	jobs = new Map()
	asked = []
	answerPages({
		jobs: {
			get: (id) => jobs.get(id) ?? null,
			enqueue({ jobId = '', nodeId: _, ...request }) {
				asked.push(request)
				order(jobId, request.type)
				return { jobId }
			},
			// `delete` tells whether the job was there, so cancelling an unknown job reports no
			// success.
			cancel: (id) => ({ success: jobs.delete(id) }),
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
	})
	const noir = { presetId: 'noir', styleName: 'Noir', positivePrompt: 'dark' }
	setBoard({
		nodes: [
			node('shoe', 'image', { imageUrl: url('shoe') }),
			node('beach', 'image', { imageUrl: url('beach') }),
			node('noir', 'style', noir),
			node('picture', 'image', { prompt: 'worn by a runner' }),
		],
		// The order in which the user has wired them. It differs from the nodes' places on the board.
		edges: [wire('beach', 'picture'), wire('shoe', 'picture'), wire('noir', 'picture')],
	})
	restartHistory()
	stop = followRuns()
})
afterEach(() => {
	stop()
	vi.useRealTimers()
	vi.unstubAllGlobals()
})

test('copies of a picture are made with all that leads to it, and one gets another look without the others', async () => {
	// The original is at index 0 and its five copies follow, so each round makes six orders.
	const ids = ['picture', ...['a', 'b', 'c', 'd', 'e'].map(() => copy('picture'))]
	const orderAll = async () => {
		// A new array for each round. The one returned earlier stays untouched and can be compared
		// with the next.
		asked = []
		for (const [index, id] of ids.entries()) {
			await startRun(id, `in the rain ${index}`)
			// Each job is finished before the next node is started, so every node is free again
			// for the second round.
			await finish(nodeById(id)?.data?.jobId, `made${index}`)
		}
		return asked
	}
	const before = await orderAll()
	expect(before).toHaveLength(6)
	for (const [index, request] of before.entries()) {
		expect(request).toMatchObject({ refAssetUrls: [url('beach'), url('shoe')] })
		expect(JSON.stringify(request)).toContain(`in the rain ${index}`)
		expect(JSON.stringify(request)).toContain('Style: dark')
	}

	restartHistory()
	const { nodes, edges } = useCanvas.getState()
	// `ids[2]` is the second copy. It alone should get the new style.
	const restyle = () => applyStylePreset({ id: 'dawn', name: 'Dawn', positivePrompt: 'pale' }, ids[2])
	restyle()
	undo()
	// Restyling changes both nodes and edges, and one undo has to take back all of it.
	expect(useCanvas.getState()).toMatchObject({ nodes, edges })
	restyle()
	const after = await orderAll()
	// Without the restyled entry at index 2, the other five requests must equal those of the first
	// round.
	expect(after.toSpliced(2, 1)).toEqual(before.toSpliced(2, 1))
	expect(JSON.stringify(after[2])).toContain('Style: pale')
	expect(JSON.stringify(after[2])).not.toContain('dark')
	// One node more but no edge more: the new style node takes over the wire of the restyled copy,
	// while the old one still serves the other pictures.
	expect(useCanvas.getState().edges).toHaveLength(edges.length)
	expect(useCanvas.getState().nodes).toHaveLength(nodes.length + 1)
})

test('a copy has what was written for its original and not sent yet, and so has a template', () => {
	// The draft isn't in the node's data yet. Both ways of copying have to put it there as the
	// prompt, or the copy would lack it.
	changePrompt('picture', { draft: 'worn in the rain' })
	const texts = { name: 'Shoe', description: '', category: '', tags: [] }
	const template = macroFromSelection(useCanvas.getState(), ['picture'], texts)
	for (const made of [nodeById(copy('picture')), template?.nodes[0]])
		expect(made).toMatchObject({ data: { prompt: 'worn in the rain' } })
})

test('a reference that is taken away comes back with one undo, also where copies of it are wired in', () => {
	const before = useCanvas.getState().edges
	// The copy of the shoe has the same picture URL as the original, so two of the four wires now
	// bring the same reference. `unwire` must remove both, which leaves two, and a single undo
	// must bring back all four.
	setBoard({ edges: [...before, wire(copy('shoe'), 'picture')] })
	restartHistory()
	unwire('picture', url('shoe'))
	expect(useCanvas.getState().edges).toHaveLength(before.length - 1)
	undo()
	expect(useCanvas.getState().edges).toHaveLength(before.length + 1)
})

test('a library is taken away by the picture that the node shows of it, though it gives a film to others', () => {
	const { nodes, edges } = useCanvas.getState()
	// The library holds a film and a picture, and its `videoUrl` is the film's. The reference is
	// named by the picture's URL, so `unwire` has to find the wire by that one too.
	const data = { videoUrl: url('walk'), fileIds: [url('walk'), url('sole')], kinds: ['video', 'image'] }
	const library = { ...nodeById('shoe')!, id: 'library', type: 'asset_library', data }
	setBoard({ nodes: [...nodes, library], edges: [...edges, wire('library', 'picture')] })
	unwire('picture', url('sole'))
	expect(useCanvas.getState().edges).toEqual(edges)
})

test('a copy of a node that is generating has an order of its own', async () => {
	await startRun('picture', 'at dusk')
	// All three copies are made while the original's job is running, and each then goes its own
	// way: one is sent again, one deleted, one cancelled. None of this may keep the original from
	// getting `dusk`.
	const [sent, deleted, cancelled] = [copy('picture'), copy('picture'), copy('picture')]
	await cancelRun(cancelled)
	deleteNode(deleted)
	await startRun(sent, 'at dawn')
	await finish(nodeById('picture')?.data?.jobId, 'dusk')
	await finish(nodeById(sent)?.data?.jobId, 'dawn')
	expect([nodeById('picture'), nodeById(sent)]).toMatchObject([
		{ data: { imageUrl: url('dusk'), status: 'completed' } },
		{ data: { imageUrl: url('dawn'), status: 'completed' } },
	])
})

test('a copy of a joined film stays as it is when the clips are joined again', async () => {
	setBoard({ nodes: [node('join', 'video_composite')], edges: [] })
	const join = async (name: string) => {
		await runJobInNode('join', async (_node, _board, jobId) => order(jobId, 'grid_merge'))
		// A `Map` keeps the order of insertion, so the last key is the job that was just ordered.
		await finish([...jobs.keys()].at(-1), name, { mediaType: 'video' })
	}
	await join('first')
	// The joined film arrives as a new node at the end of the list, not in the node that joins.
	const film = useCanvas.getState().nodes.at(-1)!
	const kept = copy(film.id)
	// The second result goes into the same film node as the first. The copy must not be taken for
	// it and keeps the first film.
	await join('second')
	expect(nodeById(kept)?.data).toMatchObject({ videoUrl: url('first') })
	expect(nodeById(film.id)?.data).toMatchObject({ videoUrl: url('second') })
})
