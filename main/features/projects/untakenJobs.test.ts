/*
 * Checks which results still wait to be taken by a node or a shot, and which jobs count as under
 * way when a canvas or project is about to go. The tests write boards, storyboard fields and job
 * records that refer to each other by id, then compare the answers of `findUntakenJobs` and
 * `countUnderWay`. In the second test the order matters: the jobs are still running when their
 * places are deleted, and they are completed afterwards.
 */
import { expect, test, vi } from 'vitest'
import type { CanvasNode, JobRecord, NodeData } from '#shared'
import { canvasRouter } from '../canvas/canvasRouter'
import { createCanvas, createProject, deleteCanvas, deleteProject } from '../canvas/projects'
import { writeBoardFile } from '../canvas/store'
import { pendingChains } from '../jobs/chains/pendingChains'
import { jobStore } from '../jobs/jobStore'
import { countUnderWay } from './jobsUnderWay'
import { findStoryboard } from './store'
import { findUntakenJobs } from './untakenJobs'

vi.mock('../../ipc/push')

/**
 * Makes a completed picture unless `more` says otherwise; some calls below make it active, queued
 * or failed. `more` is spread last and replaces `input` or `result` as a whole, without merging.
 */
const ended = (id: string, more: Partial<JobRecord> = {}) =>
	jobStore.create({
		...{ id, type: 'image_gen', status: 'completed', progress: 100, attempts: 0, createdAt: 1 },
		...{ input: {}, result: { assetUrl: `asset/${id}` }, ...more },
	})
const node = (data: NodeData) => ({ id: 'n', type: 'image', data }) as CanvasNode

test('what a node or a shot has not taken yet is known, whichever canvas is open', async () => {
	await writeBoardFile({ nodes: [node({ status: 'active', jobId: 'awaited' })], edges: [], layers: [] }, 'one')
	// All three nodes show a failure, but the job records decide: 'retried' was completed after
	// all and 'paid' had been submitted, so both count as untaken. 'lost' failed without a
	// `firstSubmitAt` and doesn't.
	const failed = ['retried', 'lost', 'paid'].map((failedJobId) => node({ status: 'failed', failedJobId }))
	const others = [node({ status: 'completed', jobId: 'taken' }), node({ status: 'active', jobId: 'running' })]
	// A run without `finishedAt` hasn't reached its node yet, so 'published' is expected in the
	// list and 'shown' is not.
	const publishing = [{ jobId: 'published' }, { jobId: 'shown', finishedAt: 1 }].map((lastRun) => node({ lastRun }))
	await writeBoardFile({ nodes: [...failed, ...others, ...publishing], edges: [], layers: [] }, 'two')
	for (const id of ['awaited', 'retried', 'taken', 'forgotten', 'published', 'shown']) await ended(id)
	await ended('running', { status: 'active' })
	await ended('lost', { status: 'failed' })
	// The vendor may still have the result.
	await ended('paid', { status: 'failed', firstSubmitAt: 1 })

	const storyboard = await findStoryboard()
	const { projectId } = storyboard
	const film = (shotId: string) => ({ type: 'video_gen', input: { projectId, shotId } })
	await ended('new picture', { input: { projectId, shotId: 's1', imgIdx: 1 } })
	await ended('cleared picture', { input: { projectId, shotId: 's1', imgIdx: 0 } })
	await ended('new film', film('s1'))
	await ended('taken film', film('s2'))
	// Jobs with this origin are judged differently. 'cleared picture' and 'ordered picture' are
	// both for slot 0 of s1, which has an entry in `storyboardFrames`, yet the one with the origin
	// 'storyboard' is still untaken.
	const placed = (input: object) => ({ origin: 'storyboard', input: { projectId, ...input } })
	await ended('ordered picture', placed({ shotId: 's1', imgIdx: 0 }))
	await ended('cover', placed({ entityId: 'character:Mara' }))
	await ended('taken cover', { ...placed({ entityId: 'prop:lamp' }), result: { assetUrl: 'asset/l', isTaken: true } })
	await ended('of a deleted slot', placed({ shotId: 's1', imgIdx: null }))
	// The film slot of s1 holds another file than 'asset/new film', so that film is untaken. Slot
	// 1 has no entry at all, which leaves 'new picture' untaken. For s2 the film is among the
	// variants, which is enough to count as taken.
	const storyboardFrames = { 's1:0': '', 's1:-1': 'asset/older film' }
	await storyboard.update(() => ({ storyboardFrames, storyboardVariants: { 's2:-1': ['asset/taken film'] } }))

	const untaken = ['awaited', 'cover', 'new film', 'new picture', 'ordered picture', 'paid', 'published', 'retried']
	expect((await findUntakenJobs()).toSorted()).toEqual(untaken)
})

test('what is under way for a cleared or deleted canvas or project is counted, and stays in the records for a month', async () => {
	const { activeProjectId: projectId } = await createProject('Film')
	const { activeCanvasId: canvasId } = await createCanvas(projectId)
	await writeBoardFile({ nodes: [{ ...node({}), id: 'there' }], edges: [], layers: [] }, canvasId)
	await ended('of the canvas', { status: 'active', nodeId: 'there', result: undefined })
	await ended('of a shot', { status: 'active', input: { projectId, shotId: 's' } })
	await ended('waiting', { status: 'queued', nodeId: 'there', result: undefined })
	await ended('joined here', { type: 'grid_merge', status: 'active', nodeId: 'there', result: undefined })
	await writeBoardFile({ nodes: [{ ...node({}), id: 'swept' }], edges: [], layers: [] }, 'cleared')
	await ended('of a cleared one', { status: 'active', nodeId: 'swept', result: undefined })
	await ended('of a node deleted before', { status: 'active', nodeId: 'gone' })
	const count = (place: { projectId: string; canvasId?: string }) => countUnderWay.handle([place], { senderId: 1 })
	const behind = { nodeId: 'there', jobId: 'behind it', jobType: 'image_gen', input: {}, targetLabel: '', createdAt: 1 }
	// One of the two jobs that this chain waits for is already completed. No node names 'made
	// before', but the chain still needs its result, so it counts as untaken.
	const slots = ['made before', 'of the canvas'].map((waitJobId) => ({ fill: 'refAssetUrl', waitJobId }) as const)
	await ended('made before')
	await pendingChains.add([{ ...behind, canvasId, slots }])
	expect(await findUntakenJobs()).toContain('made before')
	// The canvas has one job under way, 'of the canvas', and the project adds 'of a shot'. The
	// queued job and the `grid_merge` on the same node aren't counted.
	expect([await count({ projectId, canvasId }), await count({ projectId })]).toEqual([1, 2])
	await deleteCanvas(projectId, canvasId)
	await deleteProject(projectId)
	const emptied = { canvasId: 'cleared', clear: true, nodes: [], edges: [], layers: [] }
	await canvasRouter.save.handle([emptied], { senderId: 1 })
	// Completed after the deletions, so the results arrive when their places are gone.
	for (const id of ['of the canvas', 'of a shot', 'of a cleared one', 'of a node deleted before'])
		await jobStore.update(id, { status: 'completed' })
	// The job behind it was never sent, so nothing was paid and nothing has to be kept.
	await vi.waitFor(async () => expect(await jobStore.get('behind it')).toMatchObject({ status: 'failed' }))
	const kept = async () => (await findUntakenJobs()).filter((id) => id.startsWith('of '))
	// The node 'gone' was on no board when the canvases were deleted or cleared, so its job isn't
	// kept like the other three.
	expect(await kept()).toEqual(['of the canvas', 'of a shot', 'of a cleared one'])
	// Moves the clock 31 days ahead, past the month. Just `Date` is faked, so real timers still
	// run for the asynchronous calls.
	vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 86_400_000 })
	expect(await kept()).toEqual([])
	vi.useRealTimers()
})
