// @vitest-environment jsdom
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { tasksByVendor } from '#ai'
import { type CanvasEdge, type CanvasNode, lentBy, type PlannedOp, TASK_BY_JOB_TYPE } from '#shared'
import type { AgentTool, GenerationOrder, Proposal } from '../main/features/agent/tools/agentTool'
import { generateMedia } from '../main/features/agent/tools/proposing/generateMedia'
import { proposeCanvasOps } from '../main/features/agent/tools/proposing/proposeCanvasOps'
import { DEFAULT_CANVAS_ID } from '../main/features/canvas/manifest'
import { writeBoardFile } from '../main/features/canvas/store'
import { fillSlots } from '../main/features/jobs/chains/chainInput'
import type { ChainDraft } from '../main/features/jobs/chains/pendingChains'
import { jobEngine } from '../main/features/jobs/jobEngine'
import { jobsRouter } from '../main/features/jobs/jobsRouter'
import { resolveRoute } from '../main/features/providers/routes'
import { listProviders, removeProvider, upsertProvider } from '../main/features/providers/store'
import { nodeById, setEdges, setNodes } from '../renderer/canvas/store'
import { registerNodes } from '../renderer/nodes'
import { startRun } from '../renderer/nodes/generation/runs'
import { answerPages } from './answerPages'

// In jsdom the real module can't find the app's folder.
vi.mock('../main/core/appDir', () => ({ appDir: process.cwd() }))

// Checks that a generation ordered through an agent's tool asks for the same thing as the node's
// own button. A case from `NODES` is opened as a board, both in the file and in the renderer's
// store. The button's orders are caught in the mocked `jobEngine.enqueue`, the tool's orders in
// the `propose` callback, and the two lists must be equal. Orders for nodes that wait are first
// completed with the files of their sources. A board must be opened before either side runs,
// because both refer to it by id.
registerNodes()

type Order = Pick<GenerationOrder, 'type' | 'input'>
/**
 * Shared by the `enqueue` mock, which appends to it, and `orderOfButton`, which starts a new list
 * for each run.
 */
let byButton: Order[]
const PROMPT = 'A cat on a roof'

beforeEach(() => {
	// jsdom loads no media, and doesn't say so. The button would wait for their sizes.
	for (const { prototype } of [HTMLImageElement, HTMLMediaElement]) {
		// The event is sent in a microtask, so a handler that is attached right after `src` is set
		// still hears it. The mock never passes the address on to jsdom.
		vi.spyOn(prototype, 'src', 'set').mockImplementation(function (this: HTMLElement) {
			queueMicrotask(() => this.dispatchEvent(new Event('error')))
		})
	}
	// Spies are set up before each test because `restoreMocks` is on in the Vitest configuration.
	// Only the type and the input are recorded, so a different job id doesn't count as a
	// difference. No job is started.
	vi.spyOn(jobEngine, 'enqueue').mockImplementation(async ({ type, input, jobId = '' }) => {
		byButton.push({ type, input })
		return { jobId }
	})
	answerPages({
		jobs: {
			// The request passes through the router's own schema and handler, so whatever these
			// change or refuse shows in the recorded order.
			enqueue: (request) =>
				jobsRouter.enqueue.handle([jobsRouter.enqueue.schema?.parse(request) as typeof request], { senderId: 1 }),
		},
		providers: { list: listProviders, tasks: tasksByVendor },
		plugins: { listProviderContributions: () => [] },
		routes: { resolve: resolveRoute },
	})
})

const url = (name: string) => `vellora-asset://asset/${name}`
const node = (id: string, type: string, data: object = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 320, height: 180, layerId: '', data: { ...data } }
}
const cat = node('cat', 'image', { imageUrl: url('cat.png'), aspectRatio: '16:9' })
/**
 * One node with two files, the first of which is also its `imageUrl`. An order that took just one
 * of them, or the first one twice, could differ from the other side's.
 */
const dog = node('dog', 'asset_library', { imageUrl: url('dog.png'), fileIds: [url('dog.png'), url('pup.png')] })
const run = node('run', 'video', { videoUrl: url('run.mp4') })
const song = node('song', 'audio', { audioUrl: url('song.mp3') })
/**
 * Used both as the data of a wired style node and as a node's own data, so a style is tested
 * coming from either place.
 */
const look = {
	positivePrompt: 'film noir',
	negativePrompt: 'colour',
	coverAssetUrl: url('noir.png'),
	useCoverAsRef: true,
}
const noir = node('noir', 'style', look)
const skills = { skills: ['scene-mood'], skillOptions: { 'scene-mood': { mood: 'noir' } } }

/**
 * The cases come in variants: `aspectRatio` alone or together with `chosenRatio`, own references
 * or wired ones. The ratio of `cat` is 16:9 while several targets say 1:1, so the source of a
 * ratio can be told. The order of the sources matters too: it becomes the order of the edges, and
 * the second test picks the waiting nodes by index.
 */
const NODES: [what: string, type: 'image' | 'video' | 'audio' | 'music', data: object, sources: CanvasNode[]][] = [
	['a picture of words', 'image', { aspectRatio: '16:9', imageCount: 4, ...skills }, []],
	['a picture after others', 'image', { aspectRatio: '1:1', refFileIds: [url('own.png')] }, [cat, noir, dog, run]],
	['a picture in a chosen shape', 'image', { aspectRatio: '1:1', chosenRatio: '1:1', resolution: '2K' }, [cat]],
	['a picture in a style of its own', 'image', { presetId: 'noir', ...look }, []],
	['a film of words', 'video', { aspectRatio: '9:16', durationSec: 7, audio: true, ...skills }, []],
	['a film with a picture and a style', 'video', { aspectRatio: '9:16' }, [cat, noir]],
	['a film in a chosen shape', 'video', { aspectRatio: '1:1', chosenRatio: '1:1', resolution: '1080P' }, [cat]],
	['a film of two pictures', 'video', {}, [cat, dog]],
	['a film between frames', 'video', { flf: true, lastAssetUrl: url('last.png') }, [cat]],
	['a film between wired frames', 'video', { flf: true }, [cat, dog]],
	['a film after pictures', 'video', { allRefs: true, refFileIds: [url('own.png')] }, [cat, dog, noir]],
	['a film after a film and a song', 'video', { ...look }, [run, cat, song]],
	['a speech', 'audio', { voice: 'narrator', speed: '1.25x', audioDuration: 8 }, [song, noir]],
	['a song', 'music', { durationSec: 60 }, [cat]],
]

const TYPES = { image: 'image', video: 'video', audio: 'audio', music: 'gen_music' } as const

/**
 * The tool is given just a canvas id, while the button works in the renderer, so file and store
 * must hold the same board. Each node except the target gets an edge to it, in the order of
 * `nodes`.
 */
async function open(nodes: CanvasNode[], target: string): Promise<void> {
	const edges = nodes.flatMap(({ id }) =>
		id === target ? [] : [{ id: `to-${id}`, sourceId: id, targetId: target } as CanvasEdge],
	)
	await writeBoardFile({ nodes, edges, layers: [] }, DEFAULT_CANVAS_ID)
	setNodes(nodes)
	setEdges(edges)
}

/** The orders that the node's button sends. Empty if the button refuses. */
async function orderOfButton(nodes: CanvasNode[], id: string): Promise<Order[]> {
	// A new list, not an emptied one: the caller still holds the list that the last call returned.
	byButton = []
	await open(nodes, id)
	await startRun(id, PROMPT).catch(() => {})
	return byButton
}

/** The order of a generation that had to wait for other nodes. They are finished now. */
const afterWaiting = ({ jobType: type, input, slots }: ChainDraft): Order => {
	// A waiting source has its own id as its job id, so `waitJobId` finds the finished node here.
	// The rest of the slot says where the address of its file belongs in the input.
	const filled = slots.map(({ waitJobId, ...place }) => {
		const source = [cat, dog, run, song].find(({ id }) => id === waitJobId)!
		return { ...place, url: lentBy(source)!.assetUrl }
	})
	return { type, input: fillSlots(type, input, filled) }
}

/** The plan that an agent's tool proposes, and the orders for it. */
async function proposalOf({ run }: AgentTool, input: object) {
	let ops: PlannedOp[] = []
	const orders: Order[] = []
	const propose = async (proposal: Proposal) => {
		ops = proposal.ops
		// Orders that can start at once come first, then those of the chains, completed as if
		// their sources were done.
		for (const { type, input } of [...(proposal.orders ?? []), ...(proposal.chains ?? []).map(afterWaiting)]) {
			const task = TASK_BY_JOB_TYPE[type as keyof typeof TASK_BY_JOB_TYPE](input)
			// An order without a provider counts only if a route is found for its task. Without
			// one it is left out, to compare with a button that sends nothing.
			if (input.providerId || (await resolveRoute(task).catch(() => undefined))) orders.push({ type, input })
		}
		return 'plan'
	}
	const { signal } = new AbortController()
	// A tool that throws gives the plan and orders collected so far, usually none. This matches
	// how a refusing button is treated.
	await run({ ...input }, { signal, canvasId: DEFAULT_CANVAS_ID, propose }).catch(() => {})
	return { ops, orders }
}

// `undefined` stands for a run without any provider. The nodes then name a model themselves
// through `genModelKey`.
describe.each(['dashscope', 'minimax', 'openai', undefined])('of %s', (vendor) => {
	const chosen = vendor ? {} : { genModelKey: 'studio::any' }
	beforeAll(async () => {
		// The providers of the previous run are still stored, as all runs of this file share one
		// folder for user data.
		for (const { id } of await listProviders()) await removeProvider(id)
		if (vendor) await upsertProvider({ id: 'mine', type: vendor, apiKey: 'k' })
	})

	test('an agent that has a node generated orders what its button does', async () => {
		let count = 0
		for (const [what, modality, data, sources] of NODES) {
			const id = crypto.randomUUID()
			const expected = await orderOfButton([...sources, node(id, TYPES[modality], { ...chosen, ...data })], id)
			// Read after the button has run and before the next board replaces the nodes in the
			// store.
			const requestMark = nodeById(id)?.data?.requestMark
			const { ops, orders } = await proposalOf(generateMedia, { node: id, modality, prompt: PROMPT })
			expect(orders, what).toEqual(expected)
			// With this mark the button can fetch the result of an agent's failed job, which may be paid for.
			if (orders.length > 0) expect(ops).toMatchObject([{ patch: { data: { requestMark } } }])
			count += orders.length
		}
		// Two empty lists are equal as well. This makes sure that at least four orders were really
		// compared.
		expect(count).toBeGreaterThan(3)
	})

	test('so does one whose node waits for some of its pictures, films and sounds', async () => {
		for (const [what, modality, data, sources] of NODES) {
			const id = crypto.randomUUID()
			const target = node(id, TYPES[modality], { ...chosen, ...data })
			const expected = await orderOfButton([...sources, target], id)
			const requestMark = nodeById(id)?.data?.requestMark
			// `noir` and `dog` are always ready, and so is a source at an odd index. The others
			// lose their file and get a job instead. For `[run, cat, song]`, the nodes at 0 and 2
			// wait while `cat` is ready.
			const pending = sources.map((source, index) =>
				source === noir || source === dog || index % 2
					? source
					: { ...source, data: { aspectRatio: '16:9', jobId: source.id } },
			)
			await open([...pending, target], id)
			const { ops, orders } = await proposalOf(generateMedia, { node: id, modality, prompt: PROMPT })
			expect(orders, what).toEqual(expected)
			if (orders.length > 0) expect(ops).toMatchObject([{ patch: { data: { requestMark } } }])
		}
	})

	test('so does one that adds the node', async () => {
		for (const [what, modality, data, sources] of NODES) {
			if (modality === 'music') continue
			await open(sources, '')
			const added = { type: TYPES[modality], label: what, data: { ...chosen, ...data, prompt: PROMPT } }
			const edges = sources.map(({ id }) => ({ op: 'add_edge', sourceId: id, targetId: 'new' }))
			const batch = { ops: [{ op: 'add_node', tempId: 'new', node: added }, ...edges] }
			const { ops, orders } = await proposalOf(proposeCanvasOps, batch)
			// The proposal replaces the temporary id `new`, so the node's final id and data are
			// taken from the planned operation.
			const applied = ops.find((op) => op.op === 'add_node')!
			const target = node(applied.id, TYPES[modality], applied.node.data)
			// Here the agent goes first: the button is pressed on the node just as the plan would
			// add it.
			expect(orders, what).toEqual(await orderOfButton([...sources, target], target.id))
		}
	})
})
