/*
 * Checks what happens to plans between their proposal and the save that brings them onto the
 * canvas: which news their agents get and when, what survives the end of a session or a restart,
 * and how orders are placed along with a proposal. Jobs end through `finish`, which updates the
 * record and hands it to the listener caught from the job engine, and saving a board is what
 * settles plans that were taken. All tests share the canvas `zoo` and the state of the plan
 * module, so ids of nodes, jobs and sessions must differ between them.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { afterAll, expect, test, vi } from 'vitest'
import type { CanvasNode, JobRecord, PlannedOp } from '#shared'
import { fileTasksSettled } from '../../../core/fileQueue'
import { agentPlansFile } from '../../../core/paths'

const { hasPlace, writeBoardFile } = await import('../../canvas/store')
const { jobEngine } = await import('../../jobs/jobEngine')
const { jobStore } = await import('../../jobs/jobStore')
const { upsertProvider } = await import('../../providers/store')
const { findUntakenJobs } = await import('../../projects/untakenJobs')
const { WakeScheduler } = await import('../wakeScheduler')
const { registerWakes } = await import('../wakes')
const { followChains } = await import('../../jobs/chains/followChains')
const plans = await import('./canvasPlans')
const { placeProposal } = await import('../tools/proposing/placeProposal')

let settle: (job: JobRecord) => void
// Has to be in place before the followers below subscribe, or `settle` would stay unset. The real
// engine gets no listener, so tests alone decide when an end is reported.
vi.spyOn(jobEngine, 'onSettled').mockImplementation((listener) => {
	settle = listener
	return () => {}
})
await followChains()
await plans.followJobsOfPlans()
afterAll(fileTasksSettled)

async function finish(id: string): Promise<void> {
	// All pictures get the same URL, so a board that contains it matches the result of whichever
	// job was finished here.
	settle((await jobStore.update(id, { status: 'completed', result: { assetUrls: ['vellora-asset://cat.png'] } }))!)
}

/** Proposes a plan for a new picture whose job is already running, and returns the plan's id. */
async function planPicture(id: string, sessionId: string): Promise<string> {
	// Tests rely on this form of the id: the job of 'cat' is 'cat job'.
	const jobId = `${id} job`
	const progress = { status: 'active', progress: 0, attempts: 0, createdAt: 1 } as const
	await jobStore.create({
		...progress,
		id: jobId,
		type: 'image_gen',
		input: {},
		nodeId: id,
		origin: 'agent',
		sessionId,
	})
	const add: PlannedOp = { op: 'add_node', id, node: { type: 'image', label: `The ${id}` } }
	return plans.proposePlan({ canvasId: 'zoo', sessionId, ops: [add], summary: '', jobIds: [jobId] })
}
/**
 * Each call replaces the whole board. Saving just 'another' stands for a save that comes before
 * the page has applied the plan.
 */
const saveBoard = (...nodes: string[]) =>
	writeBoardFile({ nodes: nodes.map((id) => ({ id, label: `The ${id}` }) as CanvasNode), edges: [], layers: [] }, 'zoo')
const storedPlans = (): string[] =>
	JSON.parse(readFileSync(agentPlansFile, 'utf8')).map(({ planId }: { planId: string }) => planId)

test('an agent hears of its pictures once they are on the canvas, however long they have been made', async () => {
	const send = vi.fn(async (_text: string) => {})
	const scheduler = new WakeScheduler({ canvasId: 'zoo', isBusy: () => false, send, notice() {}, onUserRefusal() {} })
	registerWakes('painter', scheduler)
	const [cat, dog, pig] = await Promise.all(['cat', 'dog', 'pig'].map((id) => planPicture(id, 'painter')))
	// Both end while their plans are still pending, so their news is held back instead of waking
	// the agent.
	for (const id of ['cat job', 'dog job']) await finish(id)
	await saveBoard('another')
	// The two rejections take different paths. The dog's job has ended, so its held news is
	// dropped. The pig's job still runs, so it is noted as unwanted, and its end in the next step
	// is swallowed.
	for (const planId of [dog!, pig!]) plans.rejectPlan(planId)
	await finish('pig job')
	await plans.takePlan(cat!)
	await saveBoard('another')
	await scheduler.drain()
	expect(send.mock.calls.flat().join()).not.toContain('(image_gen)')
	// The cat's plan was taken, but no saved board contains it. It counts as open until then.
	expect(plans.isDecisionOpen('painter')).toBe(true)

	// This save settles the plan, and the news held since the cat's job ended goes out.
	await saveBoard('another', 'cat')
	await vi.waitFor(() => expect(scheduler.hasNews).toBe(true))
	await scheduler.drain()
	expect(send).toHaveBeenLastCalledWith(expect.stringContaining('- "The cat" (image_gen) completed, asset bound'))
	expect(send.mock.calls.flat().join()).not.toMatch(/dog|pig/)
	expect(plans.isDecisionOpen('painter')).toBe(false)
})

test('an agent hears that its nodes were added once they are on the canvas: it goes on with them at once', async () => {
	const scheduler = new WakeScheduler({
		canvasId: 'zoo',
		isBusy: () => false,
		async send() {},
		notice() {},
		onUserRefusal() {},
	})
	registerWakes('writer', scheduler)
	const add: PlannedOp = { op: 'add_node', id: 'owl', node: { type: 'prompt', label: 'Owl' } }
	const planId = plans.proposePlan({ canvasId: 'zoo', sessionId: 'writer', ops: [add], summary: 'Lines' })
	await plans.takePlan(planId)
	// The plan generates nothing, so no end of a job will ever wake the agent. The news that it
	// was applied has to do so, but not before the node is on a saved board.
	await saveBoard('another')
	expect(scheduler.hasNews).toBe(false)
	await saveBoard('another', 'owl')
	await vi.waitFor(() => expect(scheduler.hasNews).toBe(true))
	scheduler.close()
})

test('a plan is over once the canvas has its picture, also when that never was saved with its job', async () => {
	const jobId = 'cow job'
	await jobStore.create({
		id: jobId,
		type: 'image_gen',
		input: {},
		status: 'active',
		progress: 0,
		attempts: 0,
		createdAt: 1,
	})
	// The plan adds no node, so the presence of the node 'cow' proves nothing. Only the job's id
	// or its result on the board can show that the plan was applied.
	const ops: PlannedOp[] = [{ op: 'update_node', id: 'cow', patch: { data: { jobId, status: 'active' } } }]
	await plans.takePlan(plans.proposePlan({ canvasId: 'zoo', sessionId: 'once', ops, summary: '', jobIds: [jobId] }))
	await finish(jobId)
	// The user has left the canvas right after agreeing. The page applies the plan when the canvas is open again.
	for (let saves = 0; saves < 3; saves++) await saveBoard('cow')
	expect(plans.isDecisionOpen('once')).toBe(true)
	// The page has already put the result in place of the job id. The plan is recognised by the
	// URL, which matches the result in the held news of the job.
	const data = { imageUrl: 'vellora-asset://cat.png', status: 'completed' }
	await writeBoardFile({ nodes: [{ id: 'cow', data } as CanvasNode], edges: [], layers: [] }, 'zoo')
	await vi.waitFor(() => expect(plans.isDecisionOpen('once')).toBe(false))
})

test('an agent hears nothing of what ends before its plan is there, nor of what is cancelled as there will be none', async () => {
	const send = vi.fn(async (_text: string) => {})
	const scheduler = new WakeScheduler({ canvasId: 'zoo', isBusy: () => false, send, notice() {}, onUserRefusal() {} })
	registerWakes('hurried', scheduler)
	// A cancelled job ends like any other here and reports it, so the agent stays undisturbed only
	// if the end of an unwanted job is ignored.
	vi.spyOn(jobEngine, 'cancel').mockImplementation(finish)
	vi.spyOn(jobEngine, 'enqueue').mockImplementation(async ({ jobId = '', ...request }) => {
		if (jobId === 'refused') throw new Error('The disk is full')
		await jobStore.create({ ...request, id: jobId, status: 'active', progress: 0, attempts: 0, createdAt: 1 })
		// Ends the job while it is still being ordered, before any plan holds it. Its news has to
		// be kept because it is on order.
		if (jobId === 'hen job') await finish(jobId)
		return { jobId }
	})
	const order = (jobId: string, nodeId: string) => ({ jobId, nodeId, type: 'image_gen', input: {} })
	const ops: PlannedOp[] = [{ op: 'add_node', id: 'hen', node: { type: 'image', label: 'The hen' } }]
	const place = (...orders: ReturnType<typeof order>[]) => {
		const placing = { canvasId: 'zoo', sessionId: 'hurried', signal: new AbortController().signal }
		return placeProposal({ ops, summary: '', orders }, { ...placing, isOver: () => false })
	}
	// The first order succeeds and the second fails, so no plan is proposed and the eel's job has
	// to be cancelled.
	await expect(place(order('eel job', 'eel'), order('refused', 'eel'))).rejects.toThrow('The disk is full')
	// The chick's job never ends, which must not hold back the news about the hen.
	await plans.takePlan(await place(order('hen job', 'hen'), order('chick job', 'chick')))
	await saveBoard('another', 'hen')
	await vi.waitFor(() => expect(scheduler.hasNews).toBe(true))
	await scheduler.drain()
	expect(send).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('- "The hen" (image_gen) completed'))
	expect(send.mock.calls.join()).not.toContain('eel')
	// Later tests reject plans, which calls `cancel` again.
	vi.mocked(jobEngine.cancel).mockRestore()
})

test('what is paid for waits on its canvas when its agent ends, and after a restart until it is there', async () => {
	// Planned one after the other, because the expectations below depend on the order of the
	// proposals.
	const [bird, fish] = [await planPicture('bird', 'gone'), await planPicture('fish', 'gone')]
	// Generates nothing, so it is dropped with the session, while the two pictures stay for the
	// user to decide on.
	plans.proposePlan({ canvasId: 'zoo', sessionId: 'gone', ops: [], summary: '' })
	await finish('bird job')
	plans.discardPlansOfSession('gone')
	const waiting = () => plans.plansWaitingFor('zoo').map(({ planId }) => planId)
	expect(waiting()).toEqual([bird, fish])
	expect(await findUntakenJobs()).toContain('bird job')

	await plans.takePlan(fish)
	// Taken plans are stored before pending ones, so the fish moves to the front. It stays in the
	// file until a saved board contains it.
	await vi.waitFor(() => expect(storedPlans()).toEqual([fish, bird]))
	const left = readFileSync(agentPlansFile, 'utf8')
	await saveBoard('fish')
	await vi.waitFor(() => expect(storedPlans()).toEqual([bird]))
	plans.rejectPlan(bird)
	await vi.waitFor(() => expect(storedPlans()).toEqual([]))

	// Puts back the file as it was when the fish was taken but not yet saved. The board contains
	// the fish by now, so only the bird is offered again.
	writeFileSync(agentPlansFile, left)
	await plans.followJobsOfPlans()
	expect(waiting()).toEqual([bird])
	expect(await plans.takePlan(bird)).toMatchObject({ jobIds: ['bird job'], ops: [{ id: 'bird' }] })
})

test('a node has its place from the order of its picture on, so that the order can go before the plan is proposed', async () => {
	const enqueue = vi.spyOn(jobEngine, 'enqueue').mockImplementation(async ({ jobId = '', nodeId = '' }) => {
		// A failed check throws inside `enqueue`, so placing the proposal fails and the test with
		// it.
		expect(await hasPlace(nodeId)).toBe(true)
		return { jobId }
	})
	const placing = { canvasId: 'zoo', signal: new AbortController().signal, isOver: () => false }
	const order = { jobId: 'elk job', nodeId: 'elk', type: 'image_gen', input: {} }
	// The plan has no ops that add the elk, so its place can only come from the order itself. It
	// is gone once the order is through and the plan rejected.
	plans.rejectPlan(await placeProposal({ ops: [], summary: '', orders: [order] }, placing))
	expect(enqueue).toHaveBeenCalledOnce()
	expect(await hasPlace('elk')).toBe(false)
})

test('a plan goes to the provider whose price its user was asked about, whichever serves once they agree', async () => {
	const enqueue = vi.spyOn(jobEngine, 'enqueue').mockImplementation(async ({ jobId = '' }) => ({ jobId }))
	await upsertProvider({ id: 'ark', type: 'doubao', apiKey: 'key' })
	const placing = {
		canvasId: 'zoo',
		signal: new AbortController().signal,
		isOver: () => false,
		// Changes the providers while the user is being asked: the one whose price was shown is
		// switched off, and another becomes available.
		async askLeave() {
			await upsertProvider({ id: 'ark', type: 'doubao', enabled: false })
			await upsertProvider({ id: 'gpt', type: 'openai', apiKey: 'key' })
		},
	}
	const order = { jobId: 'fox job', nodeId: 'fox', type: 'image_gen', input: {} }
	// Without slots it waits for no job, just for consent, so it is ordered as soon as the plan is
	// taken.
	const chain = { ...order, jobId: 'cub job', jobType: 'image_gen', slots: [], targetLabel: '' }
	await plans.takePlan(await placeProposal({ ops: [], summary: '', orders: [order], chains: [chain] }, placing))
	const asked = () => enqueue.mock.calls.map(([{ jobId, maker }]) => [jobId, maker?.providerId])
	// The fox is ordered along with the proposal and the cub after the plan is taken. Both must
	// name 'ark', the provider chosen before the question.
	await vi.waitFor(() => expect(asked()).toEqual([order, chain].map(({ jobId }) => [jobId, 'ark'])))
})
