import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { type CanvasNode, type JobRecord, newUuid, type PlannedOp } from '#shared'
import { agentChainsFile, agentPlansFile } from '../../../core/paths'
import type { EnqueueRequest } from '../../jobs/createJobEngine'
import { AgentTraceRecorder } from '../../trace/agentTraceRecorder'
import { spanStore } from '../../trace/spanStore'

const { agentEvents } = await import('../agentEvents')
const { jobStore } = await import('../../jobs/jobStore')
const { jobEngine } = await import('../../jobs/jobEngine')
const { writeBoardFile } = await import('../../canvas/store')
const { findUntakenJobs } = await import('../../projects/untakenJobs')
const { WakeScheduler } = await import('../wakeScheduler')
const { registerWakes } = await import('../wakes')
const { pendingChains } = await import('../../jobs/chains/pendingChains')
const plans = await import('./canvasPlans')

const ops: PlannedOp[] = [{ op: 'update_node', id: 'film', patch: { label: 'Film' } }]
const plan = (fields = {}) => ({ canvasId: 'a', ops, summary: 'Makes a film', ...fields })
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

let settle: (job: JobRecord) => void
const { onSettled } = jobEngine
Object.assign(jobEngine, {
	/** The jobs of the plans, without anybody who would make them. */
	enqueue: async ({ jobId, type, input, nodeId }: EnqueueRequest) =>
		jobStore.create(job(jobId!, { type, input, nodeId, status: 'queued' })),
	onSettled: (listener: typeof settle) => {
		settle = listener
		return onSettled(listener)
	},
})
const told: string[] = []
agentEvents.subscribe(({ event }) => {
	if (event.type === 'canvas_plan' && event.system) told.push(event.summary)
	if (event.type === 'system_notice') told.push(event.text)
})
const end = async (id: string, fields: Partial<JobRecord>) => settle((await jobStore.update(id, fields))!)

/** The job that the plan's node waits for. */
function laterJobOf(taken: { ops: PlannedOp[] } | undefined): string {
	const last = taken?.ops.at(-1)
	const data = last?.op === 'update_node' ? last.patch.data : undefined
	expect(data).toEqual({ status: 'waiting-upstream', jobId: expect.any(String) })
	return String(data?.jobId)
}

test('a plan waits for its own canvas, and is handed out once', async () => {
	const planId = plans.proposePlan(plan())
	expect(plans.plansWaitingFor('b')).toEqual([])
	expect(plans.plansWaitingFor('a')).toMatchObject([{ type: 'canvas_plan', planId, canvasId: 'a', ops }])
	expect(await plans.takePlan(planId)).toEqual({ planId, canvasId: 'a', ops, summary: 'Makes a film' })
	expect(await plans.takePlan(planId)).toBeUndefined()
	expect(plans.rejectPlan(planId)).toBe(false)
})

test('what was started for a rejected plan is cancelled', async () => {
	await jobStore.create(job('cat'))
	const film = chain('cat')
	const trace = new AgentTraceRecorder({ canvasId: 'a', sessionId: 's' })
	trace.take({ type: 'status', status: 'thinking' })
	trace.noteJob({ ...film, type: 'video_gen' })
	const planId = plans.proposePlan(plan({ jobIds: ['cat'], chains: [film] }))
	expect(plans.rejectPlan(planId)).toBe(true)
	await vi.waitFor(async () => expect(await jobStore.get('cat')).toMatchObject({ error: 'Cancelled by user' }), 10_000)
	const cancelled = { status: 'error', attributes: { error: 'Cancelled by user' } }
	expect(spanStore.find(film.jobId)).toMatchObject(cancelled)
})

test('a film that waits for a picture begins with it, as the job that its node knows', async () => {
	await plans.followJobsOfPlans()
	await jobStore.create(job('picture'))
	const taken = await plans.takePlan(plans.proposePlan(plan({ chains: [chain('picture')] })))
	const jobId = laterJobOf(taken)
	expect(pendingChains.laterJob(jobId)).toMatchObject({ id: jobId, status: 'queued', nodeId: 'film' })
	await end('picture', made)
	await vi.waitFor(() => expect(told).toEqual(['Upstream completed, generation for "Film" started automatically']))
	expect(pendingChains.laterJob(jobId)).toBeUndefined()
	expect((await jobStore.get(jobId))?.input).toEqual({
		prompt: 'A cat',
		mode: 'i2v',
		imageAssetUrl: 'vellora-asset://cat.png',
	})
	expect(plans.plansWaitingFor('a')).toMatchObject([{ system: true, jobIds: [jobId] }])
	// Applied later, it would start the node anew.
	await end(jobId, made)
	expect(plans.plansWaitingFor('a')).toEqual([])
})

test('a film that can’t begin any more fails, and with it the next one', async () => {
	await jobStore.create(job('no picture'))
	const first = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain('no picture')] }))))
	const second = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain(first)] }))))
	await end('no picture', { status: 'failed', error: 'Blocked by Veo' })
	await vi.waitFor(async () => expect(await jobStore.get(second)).toMatchObject({ status: 'failed' }))
	expect(await jobStore.get(first)).toMatchObject({
		status: 'failed',
		error: 'Chain "Film" waiting upstream task no picture failed: Blocked by Veo',
	})
	await vi.waitFor(() => expect(JSON.parse(readFileSync(agentChainsFile, 'utf8'))).toEqual([]))
})

test('a film that waits can be cancelled like any other', async () => {
	await jobStore.create(job('long'))
	const jobId = laterJobOf(await plans.takePlan(plans.proposePlan(plan({ chains: [chain('long')] }))))
	await pendingChains.cancel((chain) => chain.jobId === jobId)
	expect(await jobStore.get(jobId)).toMatchObject({ status: 'failed', error: 'Cancelled by user' })
})

/** A plan for a new picture, whose job has begun for the session. */
async function planPicture(id: string, sessionId: string): Promise<string> {
	const jobId = `${id} job`
	await jobStore.create(job(jobId, { nodeId: id, origin: 'agent', sessionId }))
	const add: PlannedOp = { op: 'add_node', id, node: { type: 'image', label: `The ${id}` } }
	return plans.proposePlan(plan({ canvasId: 'zoo', sessionId, ops: [add], jobIds: [jobId] }))
}
const saveBoard = (...nodes: string[]) =>
	writeBoardFile({ nodes: nodes.map((id) => ({ id, label: `The ${id}` }) as CanvasNode), edges: [], layers: [] }, 'zoo')
const storedPlans = (): string[] => {
	const stored: { planId: string; canvasId: string }[] = JSON.parse(readFileSync(agentPlansFile, 'utf8'))
	return stored.flatMap(({ planId, canvasId }) => (canvasId === 'zoo' ? [planId] : []))
}

test('an agent hears of its pictures once they are on the canvas, however long they have been made', async () => {
	const send = vi.fn(async (_text: string) => {})
	const scheduler = new WakeScheduler({ isBusy: () => false, send, notice() {} })
	registerWakes('painter', 'zoo', scheduler)
	const [cat, dog] = [await planPicture('cat', 'painter'), await planPicture('dog', 'painter')]
	for (const id of ['cat job', 'dog job']) await end(id, made)
	await saveBoard('another')
	plans.rejectPlan(dog)
	await plans.takePlan(cat)
	await saveBoard('another')
	await scheduler.drain()
	expect(send.mock.calls.flat().join()).not.toContain('(image_gen)')
	expect(plans.isDecisionOpen('painter')).toBe(true)

	await saveBoard('another', 'cat')
	await vi.waitFor(() => expect(scheduler.hasNews).toBe(true))
	await scheduler.drain()
	expect(send).toHaveBeenLastCalledWith(expect.stringContaining('- "The cat" (image_gen) completed, asset bound'))
	expect(send.mock.calls.flat().join()).not.toContain('The dog')
	expect(plans.isDecisionOpen('painter')).toBe(false)
})

test('what is paid for waits on its canvas when its agent ends, and after a restart until it is there', async () => {
	const [bird, fish] = [await planPicture('bird', 'gone'), await planPicture('fish', 'gone')]
	plans.proposePlan(plan({ canvasId: 'zoo', sessionId: 'gone' }))
	await end('bird job', made)
	plans.discardPlansOfSession('gone')
	const waiting = () => plans.plansWaitingFor('zoo').map(({ planId }) => planId)
	expect(waiting()).toEqual([bird, fish])
	expect(await findUntakenJobs()).toContain('bird job')

	await plans.takePlan(fish)
	await vi.waitFor(() => expect(storedPlans()).toEqual([fish, bird]))
	const left = readFileSync(agentPlansFile, 'utf8')
	await saveBoard('fish')
	await vi.waitFor(() => expect(storedPlans()).toEqual([bird]))
	plans.rejectPlan(bird)
	await vi.waitFor(() => expect(storedPlans()).toEqual([]))

	writeFileSync(agentPlansFile, left)
	await plans.followJobsOfPlans()
	expect(waiting()).toEqual([bird])
	expect(await plans.takePlan(bird)).toMatchObject({ jobIds: ['bird job'], ops: [{ id: 'bird' }] })
})

test('after a restart those go on that still wait; the others have failed', async () => {
	expect(existsSync(agentChainsFile)).toBe(true)
	await jobStore.create(job('still made'))
	await jobStore.create(job('made meanwhile', made))
	await jobStore.create(job('begun'))
	const stored = (jobId: string, waitJobId: string) => ({
		...chain(waitJobId),
		jobId,
		planId: 'p',
		canvasId: 'a',
		createdAt: 1,
	})
	const left = [
		stored('after the next', 'next'),
		stored('next', 'still made'),
		stored('too late', 'made meanwhile'),
		stored('begun', 'made meanwhile'),
	]
	writeFileSync(agentChainsFile, JSON.stringify(left))
	await plans.followJobsOfPlans()
	const kept = JSON.parse(readFileSync(agentChainsFile, 'utf8')) as { jobId: string }[]
	expect(kept.map(({ jobId }) => jobId)).toEqual(['after the next', 'next'])
	expect(await jobStore.get('too late')).toMatchObject({ error: expect.stringContaining('discarded after restart') })
	expect(await jobStore.get('begun')).toMatchObject({ status: 'active' })
})
