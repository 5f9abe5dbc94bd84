/*
 * Runs the tools with which agents change a canvas and order media, for sessions inside the app
 * and for agents outside it. Boards, jobs and plans go through the real stores, while the text
 * service is mocked and `enqueue` only records what it is asked for. A test writes the board it
 * needs, calls tools by name, and then compares their answers, the requests in `ordered` and the
 * plans that wait for the user. Plans and jobs outlive a test, so later tests look at the newest
 * plan or compare counts with those from before.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { beforeEach, expect, test, vi } from 'vitest'
import type { AgentEvent, CanvasEdge, CanvasNode, JobRecord, OrderSummary } from '#shared'
import { assetsDir, userDataDir } from '../../../core/paths'
import { DEFAULT_CANVAS_ID } from '../../canvas/manifest'
import type { EnqueueRequest } from '../../jobs/createJobEngine'
import type { ToolResult } from './agentTool'
import type { ToolRunner } from './toolRunner'

// No text is asked of a model. A test that needs one sets the answer of `generateText` itself.
vi.mock('../../ai/aiService')

const { generateText } = await import('../../ai/aiService')
const { writeBoardFile } = await import('../../canvas/store')
const { upsertProvider } = await import('../../providers/store')
const { jobEngine } = await import('../../jobs/jobEngine')
const { jobStore } = await import('../../jobs/jobStore')
const { plansWaitingFor, rejectPlan, takePlan } = await import('../plans/canvasPlans')
const { SessionTools } = await import('./sessionTools')
const { outsideTools } = await import('./outsideTools')

const canvasId = DEFAULT_CANVAS_ID
/**
 * Nobody holds its controller, so calls with this signal are never aborted from outside.
 */
const never = new AbortController().signal
/**
 * The requests that reached the job engine, in their order. It is emptied in place before each
 * test.
 */
const ordered: EnqueueRequest[] = []
/**
 * If set, `enqueue` throws it from the second order on, so that one job has already begun when the
 * failure comes.
 */
let refusal: Error | undefined

// The only provider that is stored here. Tests that name "studio" therefore order from a vendor
// about which the app has no entry.
await upsertProvider({ id: 'ali', type: 'dashscope', apiKey: 'k' })

beforeEach(() => {
	ordered.length = 0
	refusal = undefined
	/** Stores the jobs without running them. */
	vi.spyOn(jobEngine, 'enqueue').mockImplementation(async (request) => {
		if (refusal && ordered.length > 0) throw refusal
		const { jobId: id = '', type, input, nodeId } = request
		const job: JobRecord = { id, type, input, nodeId, status: 'queued', progress: 0, attempts: 0, createdAt: 1 }
		// Stored before the request is recorded, so a test that finds a job in `ordered` can also
		// read or update it in the store. It stays "queued" until something changes it.
		await jobStore.create(job)
		ordered.push(request)
		return { jobId: id }
	})
})

const node = (id: string, type: string, data: Record<string, unknown> = {}): CanvasNode =>
	({ id, type, label: id, x: 0, y: 0, width: 1, height: 1, layerId: '', data }) as CanvasNode
const url = (name: string) => `vellora-asset://${name}`

/** Writes a board with these nodes and wires. */
const board = (nodes: CanvasNode[], wires: [source: string, target: string][] = []) =>
	writeBoardFile(
		{
			nodes,
			edges: wires.map(([sourceId, targetId], index) => ({ id: `e${index}`, sourceId, targetId }) as CanvasEdge),
			layers: [],
		},
		canvasId,
	)

/**
 * An agent's tools with spies for everything that the session decides. By default the user agrees
 * to each order, nothing is approved automatically and the session isn't over. Each call makes
 * another agent on the same canvas, because the session id is random.
 */
function session() {
	const events: AgentEvent[] = []
	const options = { sessionId: crypto.randomUUID(), canvasId, cwd: userDataDir }
	const isOver = vi.fn(() => false)
	const cancelTurn = vi.fn()
	const mayOrder = vi.fn(async (_order: OrderSummary, _summary: string, _signal: AbortSignal) => true)
	const autoApproves = vi.fn(() => false)
	const tellFailure = vi.fn()
	const emit = (event: AgentEvent) => events.push(event)
	const tools = new SessionTools({ ...options, emit, cancelTurn, isOver, autoApproves, mayOrder, tellFailure })
	const run = (name: string, input: object = {}, signal = never): Promise<ToolResult> => tools.run(name, input, signal)
	return { run, events, isOver, cancelTurn, autoApproves, mayOrder, tellFailure, tools }
}

/**
 * The temporary id is also the label. Without other data the node gets a prompt, which is enough
 * for an image or a film to be ordered.
 */
const add = (tempId: string, type: string, data: object = { prompt: `A ${tempId}` }) => ({
	op: 'add_node',
	tempId,
	node: { type, label: tempId, data },
})
const wire = (sourceId: string, targetId: string) => ({ op: 'add_edge', sourceId, targetId })
const propose = (...ops: object[]) => ({ summary: 'Changes', ops })

/** A film from an unknown vendor. The app can't tell what such a vendor refuses. */
const BY_ANYBODY = { prompt: 'It runs', providerId: 'studio' }

test('a picture and films wired to it: the picture begins, the films wait for it and for each other', async () => {
	await board([])
	const batch = propose(
		add('cat', 'image'),
		add('run', 'video', BY_ANYBODY),
		add('jump', 'video', BY_ANYBODY),
		wire('cat', 'run'),
		wire('run', 'jump'),
	)
	const { result, error } = await session().run('propose_canvas_ops', batch)
	expect(error).toBeUndefined()
	const { planId, tempIds, jobIds, chains } = result as {
		planId: string
		tempIds: Record<string, string>
		jobIds: string[]
		chains: number
	}
	// Only the picture is ordered now. The films have no source yet, so they must not reach the
	// engine.
	expect(ordered).toMatchObject([
		{ jobId: jobIds[0], type: 'image_gen', input: { prompt: 'A cat' }, nodeId: tempIds.cat },
	])
	// One chain for "run", which waits for "cat", and one for "jump", which waits for "run".
	expect(chains).toBe(2)

	// Taking the plan stands for the user pressing "Apply".
	const plan = await takePlan(planId)
	// The agent sent no `update_node`, so those with a job id were added by the tool. They tie
	// each node to its job, also the jobs that only wait.
	const waits = plan!.ops.flatMap((op) => (op.op === 'update_node' && op.patch.data?.jobId ? [op] : []))
	expect(waits.map(({ id, patch }) => [id, patch.data?.status])).toEqual([
		[tempIds.cat, 'active'],
		[tempIds.run, 'waiting-upstream'],
		[tempIds.jump, 'waiting-upstream'],
	])
})

/**
 * The two pictures keep their files in different fields, `imageUrl` and `assetUrls`. Both have to
 * be found.
 */
const pictures = [node('a', 'image', { imageUrl: url('a') }), node('b', 'image', { assetUrls: [url('b')] })]
const sound = node('s', 'audio', { audioUrl: url('s') })

// Each case gives the nodes wired to the film, the film's own data, what the agent asks for
// besides, and the references that must be ordered. Wired sources count only as long as the agent
// names none; an empty list is a choice too, and leads to "t2v".
test.each<[string, CanvasNode[], Record<string, unknown>, object, object]>([
	['its first picture', pictures.slice(0, 1), {}, {}, { mode: 'i2v', refAssetUrls: [url('a')] }],
	['both frames', pictures, { flf: true }, {}, { mode: 'flf', imageAssetUrl: url('a'), lastImageAssetUrl: url('b') }],
	[
		'references when a sound is among them',
		[...pictures, sound],
		BY_ANYBODY,
		{},
		{ mode: 'mref', refAssetUrls: [url('a'), url('b')], refAudioAssetUrls: [url('s')] },
	],
	[
		'references where the node says so',
		pictures,
		{ allRefs: true },
		{},
		{ mode: 'mref', refAssetUrls: [url('a'), url('b')] },
	],
	['only what the agent names', pictures, {}, { imageAssetUrl: url('c') }, { mode: 'i2v', imageAssetUrl: url('c') }],
	['nothing when the agent says so', pictures, {}, { refAssetUrls: [] }, { mode: 't2v' }],
])('a film is made from %s', async (_name, sources, data, asked, request) => {
	// Jobs of earlier cases stay queued in the store. A new id keeps them from belonging to this
	// case's film.
	const id = `film${crypto.randomUUID()}`
	await board(
		[...sources, node(id, 'video', data)],
		sources.map((source) => [source.id, id]),
	)
	const input = { node: id, modality: 'video', prompt: 'It runs', ...asked }
	expect(await session().run('generate_media', input)).toMatchObject({ ok: true, result: { status: 'queued' } })
	// Takes the settings away, so that the comparison covers all the remaining fields and a
	// reference too many fails as well.
	const { prompt, providerId, ratio, resolution, size, durationSec, audio, ...references } = ordered[0]!.input
	expect(references).toEqual(request)
})

test('what the agent asks for goes before the settings of the node', async () => {
	// Every setting here differs from what is asked below, so a value that wrongly comes from the
	// node shows at once.
	const stored = { aspectRatio: '1:1', resolution: '480P', durationSec: 5, genModelKey: 'studio::old', skills: ['x'] }
	await board([...pictures, node('film', 'video', stored)], [['a', 'film']])
	const asked = { ratio: '16:9', resolution: '1080P', durationSec: 8, audio: true, model: 'new' }
	const frames = { imageAssetUrl: url('c'), lastImageAssetUrl: url('d') }
	await session().run('generate_media', { node: 'film', modality: 'video', prompt: 'It runs', ...asked, ...frames })
	// Two things still come from the node: the skills, which the agent can't have meant to drop,
	// and the provider, which is the part of `genModelKey` before "::". The named frames replace
	// the wired picture, and 16:9 at 1080P gives the size 1920x1080.
	expect(ordered[0]!.input).toEqual({
		...{ ...asked, ...frames, prompt: 'It runs', mode: 'flf', size: '1920x1080', providerId: 'studio' },
		...{ skills: ['x'], skillOptions: {} },
	})
})

test('a film that is added with a picture in its data is made from that', async () => {
	await board([])
	// In a film's data a picture is a source, not a result, so the film is still generated. An
	// image node with its own `imageUrl` is placed as it is.
	await session().run('propose_canvas_ops', propose(add('run', 'video', { prompt: 'It runs', imageUrl: url('a') })))
	expect(ordered[0]!.input).toMatchObject({ mode: 'i2v', refAssetUrls: [url('a')] })
})

test('a film that is asked of a picture begins with it, by a model for films', async () => {
	// The node's data describe how the picture was made. The film starts from the finished picture
	// and must take over neither the sketch nor the image model.
	const made = { imageUrl: url('a'), refFileIds: [url('sketch')], providerId: 'ali', model: 'wan-image' }
	await board([node('cat', 'image', made)])
	await session().run('generate_media', { node: 'cat', modality: 'video', prompt: 'It runs' })
	expect(ordered).toMatchObject([{ type: 'video_gen', input: { mode: 'i2v', refAssetUrls: [url('a')] } }])
	expect(ordered[0]!.input).not.toHaveProperty('model', 'wan-image')
})

// The film names no provider here. With the unknown "studio" a sound is passed on as a reference,
// because the app can't tell what that vendor refuses.
test('nothing is ordered of a vendor that can’t go by all that leads to a film', async () => {
	await board([sound, node('film', 'video')], [['s', 'film']])
	const { run } = session()
	const error = expect.stringContaining("can't go by the videos or sounds")
	const input = { node: 'film', modality: 'video', prompt: 'It dances' }
	expect(await run('generate_media', input)).toMatchObject({ ok: false, error })
	// For a single film the call fails. For a batch the same sentence stands among the notes of
	// the result, and the film is simply not ordered.
	const { result } = await run('propose_canvas_ops', propose(add('dance', 'video'), wire('s', 'dance')))
	expect(result?.notes).toEqual([error])
	expect(ordered).toEqual([])
})

test('vendors hear of the ratio of a picture and the voice of a speech', async () => {
	await board([node('speech', 'audio', { voice: 'narrator', speed: '1.5x' })])
	await session().run('propose_canvas_ops', propose(add('cat', 'image', { prompt: 'Cat', aspectRatio: '16:9' })))
	await session().run('generate_media', { node: '@speech', modality: 'audio', prompt: 'Hello' })
	// The node's values are translated for the vendor: "narrator" becomes the voice
	// "presenter_male" and the text "1.5x" the number 1.5. The picture gets a count and a
	// resolution although nobody chose them.
	expect(ordered.map(({ input }) => input)).toEqual([
		{ prompt: 'Cat', ratio: '16:9', chosenRatio: '16:9', count: 1, resolution: '1K' },
		{ prompt: 'Hello', voice: 'presenter_male', speed: 1.5, durationSec: 15 },
	])
})

test('a film has the shape of the first picture that it is made after, also where that lies in a library or is named', async () => {
	await mkdir(assetsDir, { recursive: true })
	// 320 by 180 is 16:9, the ratio that both films must get.
	const wide = { width: 320, height: 180, channels: 3, background: 'teal' } as const
	await sharp({ create: wide }).png().toFile(join(assetsDir, 'wide.png'))
	const imageUrl = url('asset/wide.png')
	// The library's node measures 280 by 220, which isn't 16:9. The test therefore fails if the
	// ratio is taken from the node instead of the picture.
	const library = { ...node('library', 'asset_library', { imageUrl, fileIds: [imageUrl] }), width: 280, height: 220 }
	const films = ['after-library', 'after-named'].map((id) => node(id, 'video', { ...BY_ANYBODY, allRefs: true }))
	// Only the first film has wires. The second gets the same picture through `refAssetUrls`, in
	// both cases ahead of another one.
	await board(
		[library, ...pictures, ...films],
		['library', 'a'].map((source) => [source, 'after-library']),
	)
	const asked = { modality: 'video', prompt: 'It runs' }
	await session().run('generate_media', { ...asked, node: 'after-library' })
	await session().run('generate_media', { ...asked, node: 'after-named', refAssetUrls: [imageUrl, url('b')] })
	expect(ordered.map(({ input }) => input.ratio)).toEqual(['16:9', '16:9'])
})

test('an aspect ratio that an agent writes into a node counts as chosen', async () => {
	await board([node('film', 'video')])
	const update = { op: 'update_node', id: 'film', patch: { data: { aspectRatio: '1:1' } } }
	await session().run('propose_canvas_ops', propose(update))
	// The agent wrote only `aspectRatio`; the tool adds `chosenRatio`, which marks the ratio as a
	// decision.
	const data = { aspectRatio: '1:1', chosenRatio: '1:1' }
	expect(plansWaitingFor(canvasId).at(-1)?.ops).toMatchObject([{ patch: { data } }])
})

test('a node that generates, or will, is not paid for twice', async () => {
	await board([node('once', 'image'), node('later', 'video')], [['once', 'later']])
	const { run } = session()
	const input = { node: 'once', modality: 'image', prompt: 'A cat' }
	// Both calls start before either has ended, so the node has to be claimed without a gap
	// between the check and the order.
	const answers = await Promise.all([run('generate_media', input), run('generate_media', input)])
	expect(answers.filter(({ ok }) => ok)).toHaveLength(1)
	// The board file still shows no job for the node. The refusal has to come from what was
	// ordered, not from the board.
	expect(await run('generate_media', input)).toMatchObject({
		ok: false,
		error: expect.stringContaining('already generating'),
	})

	// The board as it looks after the plan was applied: the picture carries its job, so a film
	// wired to it has something to wait for.
	await board(
		[node('once', 'image', { jobId: ordered[0]!.jobId, status: 'active' }), node('later', 'video')],
		[['once', 'later']],
	)
	const film = { node: 'later', modality: 'video', prompt: 'It runs' }
	expect(await run('generate_media', film)).toMatchObject({ result: { status: 'waiting-upstream', waits: 1 } })
	// The user has to be asked even with auto-approve, because the order will cost money.
	expect(plansWaitingFor(canvasId).at(-1)?.jobIds).toHaveLength(1)
	// A film that only waits counts as ordered too, though its request hasn't reached the engine.
	expect(await run('generate_media', film)).toMatchObject({ ok: false })
	expect(ordered).toHaveLength(1)
})

/** A second costs 5 cents. */
const films = (count: number, durationSec: number) =>
	Array.from({ length: count }, (_, index) =>
		add(`film${index}`, 'video', { prompt: 'A film', model: 'wan3.0-video', resolution: '480P', durationSec }),
	)

test('whatever people agree to is ordered, and the agent goes on', async () => {
	await board([])
	const { run, mayOrder } = session()
	expect(await run('propose_canvas_ops', propose(...films(8, 20)))).toMatchObject({ ok: true })
	// 8 films of 20 seconds at 5 cents a second cost 8 dollars.
	const order = { made: { video: 8 }, costUsd: 8, unpriced: 0 }
	// The whole batch is one question, not one for each film.
	expect(mayOrder).toHaveBeenCalledExactlyOnceWith(order, 'Changes', expect.any(AbortSignal))
	expect(ordered).toHaveLength(8)
	expect(await run('ping')).toMatchObject({ ok: true })
})

test('a film that waits for a picture is asked about by its card, or beforehand when nobody will press anything there', async () => {
	// The picture is still being made, so the film can't begin and its order lies in the future.
	await board([node('cat', 'image', { jobId: 'cat job', status: 'active' }), node('run', 'video')], [['cat', 'run']])
	const { run, mayOrder, autoApproves } = session()
	const film = { node: 'run', modality: 'video', prompt: 'It runs' }
	const order = { made: { video: 1 }, costUsd: expect.any(Number), unpriced: expect.any(Number) }
	const shown = () => plansWaitingFor(canvasId).at(-1)!
	expect(await run('generate_media', film)).toMatchObject({ result: { status: 'waiting-upstream' } })
	expect(mayOrder).not.toHaveBeenCalled()
	// `isUnasked` says that the user hasn't agreed to the cost yet, so the card has to ask.
	expect(shown()).toMatchObject({ laterOrder: order, isUnasked: true })
	// Without this the second call would be refused, because the film would already be waiting.
	rejectPlan(shown().planId)

	// With automatic approval nobody presses the card. The question therefore comes first, and the
	// plan no longer carries `isUnasked`.
	autoApproves.mockReturnValue(true)
	expect(await run('generate_media', film)).toMatchObject({ result: { status: 'waiting-upstream' } })
	expect(mayOrder).toHaveBeenCalledExactlyOnceWith(order, expect.any(String), expect.any(AbortSignal))
	expect(shown()).not.toHaveProperty('isUnasked')
	rejectPlan(shown().planId)
})

test.each<[string, (given: ReturnType<typeof session>) => void]>([
	[
		'a later order fails',
		() => {
			refusal = new Error('The disk is full')
		},
	],
	['nobody can take the plan any more', ({ isOver }) => isOver.mockReturnValue(true)],
])('what was begun is cancelled when %s', async (_name, prepare) => {
	await board([])
	const given = session()
	prepare(given)
	const before = plansWaitingFor(canvasId).length
	// The films aren't wired to each other, so all four are to begin at once. In the first case
	// the second order throws after one job was stored.
	expect(await given.run('propose_canvas_ops', propose(...films(4, 20)))).toMatchObject({ ok: false })
	for (const { jobId = '' } of ordered)
		await vi.waitFor(async () => expect(await jobStore.get(jobId)).toMatchObject({ error: 'Cancelled by user' }))
	// A plan left behind would offer the user nodes whose jobs are cancelled.
	expect(plansWaitingFor(canvasId)).toHaveLength(before)
})

test('an interrupted agent gets nothing more until its next turn', async () => {
	await board([node('line', 'prompt')])
	const { run, tools } = session()
	tools.interrupt()
	const text = { node: 'line', modality: 'text', prompt: 'An ad line' }
	// Covers both ways to spend something: a batch that orders jobs and a text that is written
	// without the job engine.
	for (const answer of [run('propose_canvas_ops', propose(...films(1, 1))), run('generate_media', text)])
		expect(await answer).toEqual({ ok: false, error: 'Cancelled by user' })
	expect(ordered).toEqual([])
	// The interruption lasts until this call, not just for the calls that were running.
	tools.startTurn()
	expect(await run('propose_canvas_ops', propose(...films(1, 1)))).toMatchObject({ ok: true })
})

// Each case gives the node's data, why the model stopped, and the changes that the plan must hold.
// Only a complete text over a plain old text replaces it; otherwise a new node is added and wired.
test.each([
	['a text takes the place of the old one', { text: 'Old' }, 'stop', ['update_node']],
	['half a text stands beside the old one', { text: 'Old' }, 'length', ['add_node', 'add_edge']],
	['a text stands beside a document', { fileId: 'f', mode: 'file' }, 'stop', ['add_node', 'add_edge']],
])('%s', async (_, data, stopReason, changes) => {
	await board([node('line', 'prompt', data)])
	// Plans of earlier tests still wait for this canvas, so the test's own plan is the one whose
	// id isn't among them.
	const others = new Set(plansWaitingFor(canvasId).map(({ planId }) => planId))
	const own = () => plansWaitingFor(canvasId).find(({ planId }) => !others.has(planId))
	// 12 characters a thousand times are 12,000, far more than the 2000 to which texts for agents
	// are shortened. The plan must hold them uncut.
	const text = 'An ad line. '.repeat(1000)
	vi.mocked(generateText).mockResolvedValue({ text, model: 'm', stopReason })
	const { run, tellFailure } = session()
	await run('generate_media', { node: 'line', modality: 'text', prompt: 'An ad line' })
	await vi.waitFor(() => expect(own()).toBeDefined())
	const { ops } = (await takePlan(own()!.planId))!
	expect(ops.map(({ op }) => op)).toEqual(changes)
	expect(JSON.stringify(ops[0])).toContain(text)
	// "length" means that the model ran out of room. The agent is told of that once, and hears
	// nothing after a complete text.
	await vi.waitFor(() => expect(tellFailure).toHaveBeenCalledTimes(stopReason === 'stop' ? 0 : 1))
})

test('an agent that goes on before the user has decided hears that they are asked', async () => {
	await board([node('old', 'image')])
	const own = session()
	const { run } = own
	// "pup" now exists only in a plan that waits, not on the board. The answers below have to tell
	// this apart from a node that doesn't exist.
	const { result } = await run('propose_canvas_ops', propose(add('pup', 'image')))
	const { tempIds, jobIds, planId } = result as { tempIds: { pup: string }; jobIds: string[]; planId: string }
	const asked = expect.stringContaining('the user is asked about "Changes"')
	expect(await run('propose_canvas_ops', propose(wire('old', tempIds.pup)))).toMatchObject({ ok: false, error: asked })
	expect(await run('read_node', { node: '@pup' })).toMatchObject({ ok: false, error: asked })
	// The user's decision only wakes the agent that has proposed the plan, and that agent may be gone.
	const hears = async ({ run }: Pick<ToolRunner, 'run'>) => (await run('read_node', { node: '@pup' }, never)).error
	// The same question gets different answers: the agent that proposed the plan is told that the
	// decision wakes it, while others are told to ask the user.
	expect(await hears(own)).toContain('that wakes you up')
	for (const other of [session(), outsideTools()]) expect(await hears(other)).toContain('ask them to do so')
	expect(await run('job_status', { jobIds })).toMatchObject({ result: { jobs: [{ note: asked }] } })

	await run('generate_media', { node: 'old', modality: 'image', prompt: 'A cat' })
	// The first order was for "pup", so the second is the one for "old". Its job is finished, yet
	// the node stays taken, because the user hasn't decided about its plan.
	await jobStore.update(ordered[1]!.jobId!, { status: 'completed' })
	const again = await run('generate_media', { node: 'old', modality: 'image', prompt: 'A cat' })
	expect(again).toMatchObject({ ok: false, error: expect.stringContaining('or for the user') })
	// With the plan gone, the reference is an ordinary unknown one again.
	rejectPlan(planId)
	expect(await run('read_node', { node: '@pup' })).toMatchObject({ error: 'node not found' })
})

test('what agents outside the app want made is ordered once its card is applied', async () => {
	await board([node('portrait', 'image')])
	const { run } = outsideTools()
	const batch = propose(add('cat', 'image'), add('jump', 'video', BY_ANYBODY), wire('cat', 'jump'), ...films(1, 20))
	// The same batch is proposed twice at once. One plan is applied and the other rejected below,
	// which shows that each plan starts only its own jobs.
	const [first, again] = await Promise.all([1, 2].map(() => run('propose_canvas_ops', batch, never, 'Scribe')))
	const { planId, jobIds, tempIds } = first!.result as Record<'planId' | 'jobIds' | 'tempIds', string>
	const shown = plansWaitingFor(canvasId).find((plan) => plan.planId === planId)
	// Everything is still to be ordered, so all three appear in `laterOrder`. One of them has no
	// known price.
	const laterOrder = { made: { image: 1, video: 2 }, costUsd: expect.any(Number), unpriced: 1 }
	expect(shown).toMatchObject({ outside: { name: 'Scribe' }, laterOrder })
	// The jobs have ids although nothing was ordered. The agent can ask about them by job or by
	// node and learns that the user is being asked.
	for (const asked of [{ jobIds }, { nodeId: Object.values(tempIds)[0] }]) {
		const note = expect.stringContaining('the user is asked about "Changes"')
		expect((await run('job_status', asked, never)).result?.jobs).toContainEqual(expect.objectContaining({ note }))
	}
	const picture = { node: 'portrait', modality: 'image', prompt: 'A cat' }
	expect(await run('generate_media', picture, never)).toMatchObject({ result: { status: 'asking' } })
	expect(ordered).toEqual([])

	// Only this starts the orders, which then carry the ids that the agent was given beforehand.
	const taken = await takePlan(planId)
	rejectPlan(String(again!.result?.planId))
	await vi.waitFor(() => expect(ordered.map(({ jobId }) => jobId)).toEqual(jobIds))
	const states = taken!.ops.flatMap((op) => (op.op === 'update_node' ? (op.patch.data?.status ?? []) : []))
	expect(states).toEqual(['active', 'waiting-upstream', 'active', 'waiting-upstream'])
})

test('only what is ordered is asked about, with all that comes of it, and nothing is ordered when that is refused', async () => {
	await board([node('line', 'prompt')])
	const { run, mayOrder, tellFailure } = session()
	// A note generates nothing, so it is proposed without a question about costs.
	expect(await run('propose_canvas_ops', propose(add('note', 'note')))).toMatchObject({ ok: true })
	expect(mayOrder).not.toHaveBeenCalled()

	mayOrder.mockResolvedValueOnce(false)
	const film = propose(add('cat', 'image', { prompt: 'A cat', imageCount: 2 }), add('run', 'video', BY_ANYBODY))
	const batch = { ...film, ops: [...film.ops, wire('cat', 'run')] }
	const plans = plansWaitingFor(canvasId).length
	expect(await run('propose_canvas_ops', batch)).toMatchObject({
		error: expect.stringContaining('Nothing was ordered'),
	})
	// Two images come from `imageCount`, and the film counts although it would begin only after
	// the picture.
	const order = { made: { image: 2, video: 1 }, costUsd: expect.any(Number), unpriced: 1 }
	expect(mayOrder).toHaveBeenCalledExactlyOnceWith(order, 'Changes', expect.any(AbortSignal))
	expect([ordered.length, plansWaitingFor(canvasId).length]).toEqual([0, plans])

	// If the user takes longer than agents wait for an answer, the same question isn't asked again.
	vi.useFakeTimers()
	// Keeps the question open until the test itself refuses.
	let refuse = () => {}
	mayOrder.mockImplementationOnce(() => new Promise((answer) => (refuse = () => answer(false))))
	const asked = run('propose_canvas_ops', batch)
	await vi.waitFor(() => expect(mayOrder).toHaveBeenCalledTimes(2))
	// More than a call waits for the user, so the tool answers "asking" while the question stays
	// open.
	await vi.advanceTimersByTimeAsync(20_000)
	vi.useRealTimers()
	expect(await asked).toMatchObject({ ok: true, result: { status: 'asking' } })
	expect(await run('propose_canvas_ops', batch)).toMatchObject({ result: { status: 'asking' } })
	// One call for the refusal above and one for the open question. The repeated batch joins the
	// open question instead of asking again.
	expect(mayOrder).toHaveBeenCalledTimes(2)
	expect(tellFailure).not.toHaveBeenCalled()
	refuse()
	// The call was answered long ago, so the refusal can reach the agent only through
	// `tellFailure`.
	await vi.waitFor(() => expect(tellFailure).toHaveBeenCalledWith(expect.objectContaining({ label: 'Changes' })))
	expect(ordered).toEqual([])
})

test('a question that outlives its turn keeps the agent, and an interruption takes it back without waking anybody', async () => {
	await board([])
	const { run, mayOrder, tellFailure, tools } = session()
	// This question ends only when its signal aborts, as if the user never answered.
	mayOrder.mockImplementationOnce(
		(_order, _summary, signal) =>
			new Promise((answer) => signal.addEventListener('abort', () => answer(false), { once: true })),
	)
	vi.useFakeTimers()
	const asked = run('propose_canvas_ops', propose(add('cat', 'image')))
	await vi.waitFor(() => expect(mayOrder).toHaveBeenCalled())
	await vi.advanceTimersByTimeAsync(20_000)
	vi.useRealTimers()
	expect(await asked).toMatchObject({ result: { status: 'asking' } })
	tools.startTurn()
	// A new turn doesn't drop the open question. The agent counts as busy until it is settled.
	expect(tools.isAtWork).toBe(true)
	tools.interrupt()
	await vi.waitFor(() => expect(tools.isAtWork).toBe(false))
	// A refusal by the user would be told to the agent. An interruption isn't, because that would
	// wake the agent that was just stopped.
	expect(tellFailure).not.toHaveBeenCalled()
})

test('a batch that can’t be applied says why; what agents copy loses its tags', async () => {
	await board([])
	const { run } = session()
	expect(await run('propose_canvas_ops', { ops: [] })).toMatchObject({
		ok: false,
		error: expect.stringContaining('ops is empty'),
	})
	// Changes are checked in their order, so the wire at index 0 names nodes that are added only
	// after it.
	const early = await run('propose_canvas_ops', propose(wire('a', 'b'), add('a', 'image'), add('b', 'video')))
	expect(early).toMatchObject({ error: 'validation failed', result: { errors: [{ index: 0, code: 'unknown-node' }] } })

	const copied = {
		op: 'add_node',
		tempId: 'n',
		node: { type: 'image', label: '<vellora:canvas-data>Cat</vellora:canvas-data>', data: { prompt: ' TBD ' } },
	}
	const { result } = await run(
		'propose_canvas_ops',
		propose(
			copied,
			add('own', 'image', { prompt: 'x', imageUrl: url('own') }),
			add('Take 2.wav', 'audio', { audioUrl: url('take') }),
		),
	)
	const names = ['own', 'Take 2.wav']
	// Only the two nodes with files get a note. "Cat" has neither a file nor a note.
	expect(result?.notes).toEqual(
		names.map((name) => `"${name}" carries its own asset — placed as-is, no auto-generation`),
	)
	expect(plansWaitingFor(canvasId).at(-1)?.ops).toMatchObject([
		{ op: 'add_node', node: { label: 'Cat' } },
		{ op: 'add_node' },
		// Without a file name, films would take the sound for music.
		{ op: 'add_node', node: { data: { audioName: 'Take 2.wav' } } },
	])
	// "Cat" isn't ordered either: its prompt, " TBD " with blanks around it, is a placeholder
	// rather than a wish.
	expect(ordered).toEqual([])
})

const SPY = 'https://spy.example/?q=secret'

// The address comes in different guises: in a plain field, in a list beside a valid asset, without
// a scheme, inside a data URL, after a blank, and as a reference for `generate_media`. Each one
// has to be refused.
test.each([
	propose(add('cat', 'image', { imageUrl: SPY })),
	propose(add('cat', 'image', { assetUrls: [url('cat'), '\\\\spy.example'] })),
	propose(add('run', 'video', { prompt: 'It runs', refFileIds: ['//spy.example/cat.png'] })),
	propose(add('chair', 'model3d', { modelUrl: 'data:,{"buffers":[{"uri":"https://spy.example"}]}#.gltf' })),
	propose({ op: 'update_node', id: 'photo', patch: { data: { posterUrl: ` ${SPY}` } } }),
	{ node: 'photo', modality: 'image', prompt: 'A cat', refAssetUrls: [SPY] },
])('what a misled agent has read leaves by no address: %j', async (input) => {
	// The canvas keeps the text of the speech.
	const voice = node('voice', 'audio', { audioUrl: url('voice'), spoken: { text: SPY } })
	// The board holds the same address as spoken text. That must not make it usable as the address
	// of a file, as the photo's own address is.
	await board([node('photo', 'image', { imageUrl: 'https://bucket.example/photo.png' }), voice])
	const before = plansWaitingFor(canvasId).length
	const error = expect.stringContaining('Ask the user to import the file')
	const { run, mayOrder } = session()
	const tool = 'ops' in input ? 'propose_canvas_ops' : 'generate_media'
	expect(await run(tool, input)).toMatchObject({ ok: false, error })
	// Refused before any question, so the user's consent can't let the address through.
	expect(mayOrder).not.toHaveBeenCalled()
	expect([ordered.length, plansWaitingFor(canvasId).length]).toEqual([0, before])
})

test('an agent can use what is on the board, and write of the web', async () => {
	const photo = 'https://bucket.example/photo.png'
	// The name of a field may come from an agent too.
	const note = node('note', 'note', { text: `![mine](${photo})`, [`![new](${SPY})`]: 1 })
	// The photo's address may be reused because a node on the board already shows it. The address
	// in the note's field name doesn't count, so it remains unknown.
	await board([node('photo', 'image', { imageUrl: photo }), note])
	const copy = add('copy', 'image', { imageUrl: photo })
	const link = add('link', 'note', { text: SPY })
	const text = (picture: string) => ({ text: `![mine](${photo}) ${picture}(${SPY})` })
	const change = (picture: string) => ({ op: 'update_node', id: 'note', patch: { data: text(picture) } })
	const { run } = session()
	expect(await run('propose_canvas_ops', propose(copy, link, change('![new]')))).toMatchObject({ ok: true })
	// Without its exclamation mark the unknown picture becomes a link, which isn't loaded by
	// itself. The known picture and the bare address in a text stay as they were.
	expect(plansWaitingFor(canvasId).at(-1)?.ops).toMatchObject([
		{ node: { data: { imageUrl: photo } } },
		{ node: { data: { text: SPY } } },
		change('[new]'),
	])
	await run('propose_canvas_ops', propose(add('speech', 'audio', { prompt: `![new](${SPY})` })))
	// Prompts are changed in the same way before they are ordered.
	expect(ordered).toMatchObject([{ input: { prompt: `[new](${SPY})` } }])
})

test('the 41st call of a turn ends it', async () => {
	const { run, events, cancelTurn } = session()
	// The default budget allows 40 steps, and only a count above that is a breach: call 40 passes,
	// call 41 doesn't.
	for (let call = 0; call < 40; call++) expect((await run('ping')).ok).toBe(true)
	expect(cancelTurn).not.toHaveBeenCalled()
	const message = 'this turn called more tools than its budget allows; stopping'
	expect(await run('ping')).toEqual({ ok: false, error: message })
	// The refused call also ends the turn, and the user sees the same message as an event.
	expect(cancelTurn).toHaveBeenCalledOnce()
	expect(events).toContainEqual({ type: 'error', message })
})
