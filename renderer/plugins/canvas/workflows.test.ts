// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkCanvasOps, DEFAULT_LAYERS, type JobRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { setBoard, useCanvas } from '../../canvas/store'
import { followRuns, registerNodes } from '../../nodes'
import { agentRegistry } from '../agents/agentRegistry'
import { type WorkflowStep, workflows } from './workflows'

registerNodes()
beforeEach(() => setBoard({ nodes: [], edges: [], layers: [...DEFAULT_LAYERS] }))
afterEach(() => vi.useRealTimers())

test('each node of a workflow runs after the one before, and gets what it made; a lost job ends its step', async () => {
	// The waiting below runs on fake time, which `reach` moves on by three seconds.
	vi.useFakeTimers()
	const jobs: JobRecord[] = []
	answerPages({
		jobs: {
			get: (id) => jobs.find((job) => job.id === id) ?? null,
			enqueue({ jobId = '', ...input }) {
				// The job stays `active` until the test changes this record, so the test decides
				// when a step ends.
				jobs.push({ id: jobId, ...input, status: 'active', progress: 0, input, attempts: 0, createdAt: 1 })
				return { jobId }
			},
		},
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
	})
	const stop = followRuns()
	const picture = (prompt: string) => ({ type: 'image', data: { prompt } })
	workflows.register({ id: 'w', template: { nodes: [picture('dawn'), picture('dusk'), picture('night')] } })
	const steps: WorkflowStep[] = []
	const run = workflows.run('w', { onStep: (step) => steps.push(step) })
	// The exact count shows both that the next node has started and that the one after it hasn't.
	const reach = async (count: number) => {
		await vi.advanceTimersByTimeAsync(3000)
		expect(jobs).toHaveLength(count)
	}

	await reach(1)
	Object.assign(jobs[0]!, { status: 'completed', result: { assetUrls: ['dawn.png'], fileIds: ['1'] } })
	await reach(2)
	expect(useCanvas.getState().nodes[0]?.data).toMatchObject({ imageUrl: 'dawn.png', status: 'completed' })
	// A failed job ends its step but not the run: the third node still starts.
	Object.assign(jobs[1]!, { status: 'failed', error: 'too dark' })
	await reach(3)
	// From now on `get` answers null for the third job, which counts as an error of that step.
	jobs.pop()
	await vi.advanceTimersByTimeAsync(3000)
	await run
	// The workflow behaves the same if the caller doesn't wait for it.
	void workflows.run('w')
	// Two jobs were left after `pop`, so three means that the new run has started its first node
	// and waits for it.
	await reach(3)
	stop()
	// These are the steps of the first run; the second had no `onStep`.
	expect(steps.map(({ status, error }) => [status, error])).toEqual([
		['started', undefined],
		['done', undefined],
		['started', undefined],
		['error', 'too dark'],
		['started', undefined],
		['error', expect.stringContaining('no longer exists')],
	])
})

test('the agent of a step changes the board before its node runs', async () => {
	const said: unknown[] = []
	const note = (label: string) => ({ op: 'add_node', tempId: label, node: { type: 'note', label } })
	answerPages({
		ai: {
			generateText({ messages = [] }) {
				said.push(messages[0]?.content)
				const ops = [note('one'), note('two'), { op: 'layout', kind: 'dag' }]
				// The batch passes the check, so the loop ends after this one answer and `said`
				// gets a single entry.
				return { text: '', model: 'm', toolCalls: [{ id: '1', name: 'apply_ops', args: { ops } }] }
			},
		},
		canvas: { planOps: ({ ops }) => checkCanvasOps(ops, { nodeIds: [], edgeIds: [] }) },
	})
	agentRegistry.register({ id: 'director', name: 'Director' })
	const agent = { id: 'director', decide: { mood: 'dark' } }
	workflows.register({ id: 'w', template: { nodes: [{ type: 'image' }], steps: [{ agent }] } })
	// The workflow fails at a node without a prompt.
	await expect(workflows.run('w')).rejects.toThrow()
	// `decide` reaches the model as JSON text, in the first message.
	expect(said).toEqual(['{"mood":"dark"}'])
	// The image comes first because the template's nodes are added before any step. The notes are
	// there although the run failed, so the agent's changes came before the node ran.
	expect(useCanvas.getState().nodes.map(({ type }) => type)).toEqual(['image', 'note', 'note'])
})
