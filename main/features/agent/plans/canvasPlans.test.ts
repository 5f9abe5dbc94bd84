/*
 * Follows plans from proposal to applying or rejecting, and the chained generations in them from
 * waiting to their start, failure or cancellation. Jobs are stored but never run: a test ends a
 * job by updating its record and passing it to the listener caught from the job engine, which
 * starts or fails what waits for it. The stores, the chains file and the subscriptions are shared
 * by all tests here, so later tests build on the listeners that earlier ones have started, and job
 * ids must differ between tests.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { type CanvasEdge, type JobRecord, newUuid, type PlannedOp, pendingAssetUrl } from '#shared'
import { agentChainsFile } from '../../../core/paths'
import { writeBoardFile } from '../../canvas/store'
import type { EnqueueRequest } from '../../jobs/createJobEngine'
import { AgentTraceRecorder } from '../../trace/agentTraceRecorder'
import { spanStore } from '../../trace/spanStore'

const { agentEvents } = await import('../agentEvents')
const { jobStore } = await import('../../jobs/jobStore')
const { jobEngine } = await import('../../jobs/jobEngine')
const { pendingChains } = await import('../../jobs/chains/pendingChains')
const { followChains } = await import('../../jobs/chains/followChains')
const { orderJob } = await import('../../jobs/chains/orderJob')
const plans = await import('./canvasPlans')

const ops: PlannedOp[] = [{ op: 'update_node', id: 'film', patch: { label: 'Film' } }]
const plan = (fields = {}) => ({ canvasId: 'a', ops, summary: 'Makes a film', ...fields })
/**
 * A text-to-video generation that gets its first image from the job `waitJobId`. Its own id is
 * fixed now, so that the node can refer to the job before it is ordered.
 */
const chain = (waitJobId: string, nodeId = 'film') => ({
	jobId: newUuid(),
	nodeId,
	jobType: 'video_gen',
	input: { prompt: 'A cat', mode: 't2v' },
	slots: [{ waitJobId, fill: 'imageAssetUrl' as const }],
	targetLabel: 'Film',
})

const job = (id: string, fields: Partial<JobRecord> = {}): JobRecord => ({
	id,
	type: 'image_gen',
	status: 'active',
	progress: 0,
	input: {},
	attempts: 0,
	createdAt: 1,
	...fields,
})
const made = { status: 'completed', result: { assetUrls: ['vellora-asset://cat.png'] } } as const

/**
 * Unset until something subscribes through the replaced `onSettled` below, so `end` can't be used
 * before `followChains` has run.
 */
let settle: (job: JobRecord) => void
/**
 * Kept before the replacement, which would otherwise call itself.
 */
const { onSettled } = jobEngine
Object.assign(jobEngine, {
	/** Stores the jobs of plans without running them. */
	enqueue: async ({ jobId, type, input, nodeId }: EnqueueRequest) =>
		jobStore.create(job(jobId!, { type, input, nodeId, status: 'queued' })),
	// Catches the newest listener for `end`, and still registers it with the real engine, so that
	// ends which the engine reports itself arrive too.
	onSettled: (listener: typeof settle) => {
		settle = listener
		return onSettled(listener)
	},
})
const told: string[] = []
// Collects just the summaries of system plans, which announce that a chain has begun. Plans
// proposed by the tests themselves lack `system` and are skipped.
agentEvents.subscribe(({ event }) => event.type === 'canvas_plan' && event.system && told.push(event.summary))
/**
 * Updates the store first, because listeners get the stored record. The job must exist, otherwise
 * they would get no record at all.
 */
const end = async (id: string, fields: Partial<JobRecord>) => settle((await jobStore.update(id, fields))!)

/** The id of the job that the plan's node waits for. */
function laterJobOf(taken: { ops: PlannedOp[] } | undefined): string {
	// `takePlan` appends the changes for waiting nodes after the plan's own ops, so with a single
	// chain the last op is the one that holds the id.
	const last = taken?.ops.at(-1)
	const data = last?.op === 'update_node' ? last.patch.data : undefined
	expect(data).toEqual({ status: 'waiting-upstream', jobId: expect.any(String) })
	return String(data?.jobId)
}

test('a plan waits for its own canvas, and is handed out once', async () => {
	const planId = plans.proposePlan(plan())
	expect(plans.plansWaitingFor('b')).toEqual([])
	expect(plans.plansWaitingFor('a')).toMatchObject([{ type: 'canvas_plan', planId, canvasId: 'a', ops }])
	// Taking removes the plan from the pending ones, so a second page that asks for it gets
	// `undefined`, and a late rejection returns `false`.
	expect(await plans.takePlan(planId)).toEqual({ planId, canvasId: 'a', ops, summary: 'Makes a film' })
	expect(await plans.takePlan(planId)).toBeUndefined()
	expect(plans.rejectPlan(planId)).toBe(false)
})

test('what was started for a rejected plan is cancelled', async () => {
	await jobStore.create(job('cat'))
	const film = chain('cat')
	const trace = new AgentTraceRecorder({ canvasId: 'a', sessionId: 's' })
	trace.take({ type: 'status', status: 'thinking' })
	// Gives the film a span in the trace. The film is never ordered, so this span is the only
	// place where its cancellation can be seen.
	trace.noteJob({ ...film, type: 'video_gen' })
	const planId = plans.proposePlan(plan({ jobIds: ['cat'], chains: [film] }))
	expect(plans.rejectPlan(planId)).toBe(true)
	// `rejectPlan` doesn't wait for the cancellation, so the record changes some time after it has
	// returned.
	await vi.waitFor(async () => expect(await jobStore.get('cat')).toMatchObject({ error: 'Cancelled by user' }), 10_000)
	const cancelled = { status: 'error', attributes: { error: 'Cancelled by user' } }
	expect(spanStore.find(film.jobId)).toMatchObject(cancelled)
})

test('a film that waits for a picture begins with it, as the job that its node knows', async () => {
	// These subscriptions stay for the rest of the tests, which rely on them whenever they call
	// `end`.
	await followChains()
	await plans.followJobsOfPlans()
	await jobStore.create(job('picture'))
	const taken = await plans.takePlan(plans.proposePlan(plan({ chains: [chain('picture')] })))
	const jobId = laterJobOf(taken)
	// Nothing is in the job store yet. Until the picture is made, the waiting chain itself answers
	// for the id that the node holds.
	expect(pendingChains.laterJob(jobId)).toMatchObject({ id: jobId, status: 'queued', nodeId: 'film' })
	await end('picture', made)
	await vi.waitFor(() => expect(told).toEqual(['Upstream completed, generation for "Film" started automatically']))
	expect(pendingChains.laterJob(jobId)).toBeUndefined()
	// The picture fills the slot, and the mode changes with it from `t2v` to `i2v`.
	expect((await jobStore.get(jobId))?.input).toEqual({
		prompt: 'A cat',
		mode: 'i2v',
		imageAssetUrl: 'vellora-asset://cat.png',
	})
	expect(plans.plansWaitingFor('a')).toMatchObject([{ system: true, jobIds: [jobId] }])
	// The finished plan is removed. Otherwise, applying it later would start the node again.
	await end(jobId, made)
	await vi.waitFor(() => expect(plans.plansWaitingFor('a')).toEqual([]))
})

test('a film that can’t begin any more fails, and with it the next one', async () => {
	await jobStore.create(job('no picture'))
	const first = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain('no picture')] }))))
	// Waits for a job that is itself still waiting. The failure has to travel along: 'no picture'
	// fails, so `first` is stored as failed, and that end fails `second`.
	const second = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain(first)] }))))
	await end('no picture', { status: 'failed', error: 'Blocked by Veo' })
	await vi.waitFor(async () => expect(await jobStore.get(second)).toMatchObject({ status: 'failed' }))
	expect(await jobStore.get(first)).toMatchObject({
		status: 'failed',
		error: 'Chain "Film" waiting upstream task no picture failed: Blocked by Veo',
	})
	// Chains that have failed must leave the file too, or they would be taken up again after a
	// restart.
	await vi.waitFor(() => expect(JSON.parse(readFileSync(agentChainsFile, 'utf8'))).toEqual([]))
})

test('a film that waits can be cancelled like any other', async () => {
	await jobStore.create(job('long'))
	const jobId = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain('long')] }))))
	// The chain was never ordered, yet a failed record is stored under its id, so that a lookup by
	// the id in the node finds an outcome.
	await pendingChains.cancel((chain) => chain.jobId === jobId)
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
})

test('after a restart those go on that still wait, and those begin that wait no longer', async () => {
	expect(existsSync(agentChainsFile)).toBe(true)
	await jobStore.create(job('still made'))
	await jobStore.create(job('made meanwhile', made))
	await jobStore.create(job('failed meanwhile', { status: 'failed', error: 'No credit' }))
	await jobStore.create(job('begun'))
	// Replaces the id and the slot that `chain` has made up. Each awaited job gets its own slot,
	// and `refAssetUrl` adds to a list instead of setting a single field.
	const stored = (jobId: string, ...waitJobIds: string[]) => ({
		...chain(''),
		slots: waitJobIds.map((waitJobId) => ({ waitJobId, fill: 'refAssetUrl' })),
		...{ jobId, planId: 'p', canvasId: 'a', createdAt: 1 },
	})
	// 'after the next' stands before the chain it waits for, so the order in the file must not
	// matter. 'next' has one source done and one open, and has to stay. 'begun' already has a job
	// under its id, as if the app had stopped between ordering it and updating the file, so it
	// must not be ordered again.
	const left = [
		stored('after the next', 'next'),
		stored('next', 'made meanwhile', 'still made'),
		stored('ready', 'made meanwhile'),
		stored('in vain', 'failed meanwhile'),
		stored('begun', 'made meanwhile'),
	]
	writeFileSync(agentChainsFile, JSON.stringify(left))
	await followChains()
	await pendingChains.goOn()
	const kept = JSON.parse(readFileSync(agentChainsFile, 'utf8')) as { jobId: string }[]
	expect(kept.map(({ jobId }) => jobId)).toEqual(['after the next', 'next'])
	const refAssetUrls = made.result.assetUrls
	expect(await jobStore.get('ready')).toMatchObject({ status: 'queued', input: { refAssetUrls } })
	expect(await jobStore.get('in vain')).toMatchObject({ error: expect.stringContaining('No credit') })
	expect(await jobStore.get('begun')).toMatchObject({ status: 'active' })
	// The film isn't ordered without its picture, because it would be a different film.
	await expect(jobEngine.retry('in vain')).rejects.toThrow('never there')

	await end('still made', made)
	// Both sources have the same result, and each slot adds it once: the list holds the URL twice,
	// without removing duplicates.
	await vi.waitFor(async () =>
		expect((await jobStore.get('next'))?.input.refAssetUrls).toEqual([...refAssetUrls, ...refAssetUrls]),
	)
})

test('what people order waits too, and is not ordered once its node, its source or the wire between them is deleted', async () => {
	const node = (id: string) => ({ id, type: 'image', label: id, x: 0, y: 0, width: 1, height: 1, layerId: 'l' })
	// Maps each node to the node its wire comes from. The wire's id is that of its target, so
	// `cut: 'cut'` below removes the wire from `cat` to `cut`.
	const wires = { model: 'cat', other: 'cat', cut: 'cat', film: 'dog' }
	const show = (ids: string[], { cut = '' } = {}) => {
		const edges = Object.entries(wires).map(
			([targetId, sourceId]) => ({ id: targetId, sourceId, targetId }) as CanvasEdge,
		)
		return writeBoardFile({ nodes: ids.map(node), edges: edges.filter(({ id }) => id !== cut), layers: [] }, 'own')
	}
	await show(['cat', 'dog', ...Object.keys(wires)])
	for (const nodeId of ['cat', 'dog']) await jobStore.create(job(`own ${nodeId}`, { nodeId }))
	const order = (nodeId: string, source: string) =>
		orderJob({ jobId: nodeId, nodeId, type: 'threed_gen', input: { refImageUrl: pendingAssetUrl(`own ${source}`) } })
	await Promise.all(Object.entries(wires).map(([nodeId, source]) => order(nodeId, source)))
	// As long as the source is being made, the order exists only as a chain and not as a job.
	expect(await jobStore.get('model')).toBeUndefined()

	// Now `other` itself is gone, `film` has lost its source `dog`, and `cut` has lost its wire.
	// Only `model` still has its node, source and wire.
	await show(['cat', 'film', 'model', 'cut'], { cut: 'cut' })
	const toldBefore = told.length
	for (const id of ['cat', 'dog']) await end(`own ${id}`, made)
	// `film` depends on the job that ends last, so its record is awaited before the others are
	// read.
	await vi.waitFor(async () => expect(await jobStore.get('film')).toBeDefined())
	const [refImageUrl] = made.result.assetUrls
	expect(await jobStore.get('model')).toMatchObject({ status: 'queued', input: { refImageUrl } })
	expect(await jobStore.get('other')).toMatchObject({ error: 'Cancelled by user' })
	for (const id of ['film', 'cut'])
		expect(await jobStore.get(id)).toMatchObject({ error: expect.stringContaining('a node that was deleted') })
	// These orders belong to no plan, so `tellOfChain` stays silent: people know what they have
	// ordered themselves.
	expect(told).toHaveLength(toldBefore)
})

test('a film that an agent has planned is not ordered once its applied plan was undone', async () => {
	const add = (id: string): PlannedOp => ({ op: 'add_node', id, node: { type: 'video', label: id } })
	const [kept, undone] = ['kept', 'undone'].map((id) => ({ ...chain('rain', id), jobId: id }))
	await jobStore.create(job('rain'))
	for (const film of [kept!, undone!])
		await plans.takePlan(plans.proposePlan(plan({ canvasId: 'u', ops: [add(film.nodeId)], chains: [film] })))
	const show = (...ids: string[]) => {
		const nodes = ids.map((id) => ({ id, type: 'video', label: id, x: 0, y: 0, width: 1, height: 1, layerId: 'l' }))
		return writeBoardFile({ nodes, edges: [], layers: [] }, 'u')
	}
	await show('kept', 'undone')
	// A node that is absent could also mean that its plan isn't applied yet. Only after a save
	// that contains the node is its chain marked as placed, and this happens after the save has
	// returned. The next save must come later, so that the absence of `undone` counts as its
	// removal.
	await vi.waitFor(() => {
		const chains = JSON.parse(readFileSync(agentChainsFile, 'utf8')) as { isPlaced?: true }[]
		expect(chains.filter(({ isPlaced }) => isPlaced)).toHaveLength(2)
	})
	await show('kept')
	await end('rain', made)
	await vi.waitFor(async () => expect(await jobStore.get('undone')).toMatchObject({ error: 'Cancelled by user' }))
	await vi.waitFor(async () => expect(await jobStore.get('kept')).toMatchObject({ status: 'queued' }))
})
