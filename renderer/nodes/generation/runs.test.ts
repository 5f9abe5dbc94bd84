// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CanvasNode, JobRecord } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { setNodes, useCanvas } from '../../canvas/store'
import { deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { moveNode } from '../../canvas/workspace/actions/moveNodes'
import { undo } from '../../canvas/workspace/actions/undo'
import { recordStep, restartHistory } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { registerNodes } from '..'
import { composeRun, followRuns, retryRun, startRun } from './runs'
import { JOB_POLL_DELAY_MS } from './watchJob'

registerNodes()

/** The jobs that the main process knows. */
let jobs: Map<string, Partial<JobRecord>>
let refusal: string | undefined
/** Skills rewrite a prompt before its job begins. */
let enqueueMs: number
let stop: () => void

async function answer([, name]: string[], [input]: [never]) {
	if (name === 'get') return jobs.get(input) ?? null
	const { nodeId, ...request } = input as { nodeId: string; type: string }
	if (name === 'list') return { rows: [...jobs.values()].filter((job) => job.nodeId === nodeId), total: 1 }
	if (refusal) throw new Error(refusal)
	if (name === 'resolve') return { providerId: 'p', modelId: 'm' }
	if (enqueueMs > 0) await new Promise((resolve) => setTimeout(resolve, enqueueMs))
	const id = `job${jobs.size + 1}`
	jobs.set(id, { id, nodeId, type: request.type, status: 'active', progress: 40, input: request })
	return { jobId: id }
}

const node = (id: string, type: string, data = {}): CanvasNode => {
	return { id, type, label: id, x: 0, y: 0, width: 180, height: 320, layerId: 'layer-main', data }
}
const dataOf = (id: string) => useCanvas.getState().nodes.find((one) => one.id === id)?.data
const urls = (...names: string[]) => names.map((name) => `vellora-asset://asset/${name}`)
const finish = (id: string, ...names: string[]) => {
	const result = { assetUrls: urls(...names), fileIds: names }
	jobs.set(id, { ...jobs.get(id), status: 'completed', result, providerId: 'p', modelId: 'm' })
	return vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
}

beforeEach(() => {
	vi.useFakeTimers()
	localStorage.setItem('vellora:locale', 'en-US')
	jobs = new Map()
	refusal = undefined
	enqueueMs = 0
	const invoke = (_channel: string, { args }: { args: [string[], [never]] }) => answer(...args)
	vi.stubGlobal('pageBridge', { channels: { invoke, send: () => {}, on: () => {} } })
	const old = { videoUrl: urls('old')[0], assetUrls: urls('old'), fileIds: ['old'], aspectRatio: '9:16' }
	setNodes([
		node('picture', 'image', { aspectRatio: '1:1' }),
		node('film', 'video', old),
		node('step', 'process', { aspectRatio: '1:1' }),
	])
	restartHistory()
	stop = followRuns()
})
afterEach(() => {
	stop()
	vi.useRealTimers()
	vi.unstubAllGlobals()
})

test('results land in the node as it is by then, and undoing other edits keeps them', async () => {
	await startRun('picture', 'a cat')
	expect(dataOf('picture')).toMatchObject({ status: 'active', jobId: 'job1', prompt: 'a cat' })
	recordStep()
	setNodes((nodes) => nodes.map((one) => ({ ...one, data: { ...one.data, seed: 7 } })))
	moveNode('picture', 500, 0)
	recordStep()
	await finish('job1', 'a', 'b')
	const landed = { status: 'completed', assetUrls: urls('a', 'b'), imageUrl: urls('a')[0], providerId: 'p', model: 'm' }
	expect(dataOf('picture')).toMatchObject({ ...landed, seed: 7 })
	expect(useCanvas.getState().nodes[0]).toMatchObject({ width: 180, height: 180 })
	expect(dataOf('picture')).not.toHaveProperty('jobId')
	undo()
	expect(dataOf('picture')).toMatchObject(landed)
	expect(dataOf('picture')).not.toHaveProperty('seed')
	expect(useCanvas.getState().nodes[0]).toMatchObject({ description: 'Prompt: a cat', data: { prompt: 'a cat' } })
	undo()
	undo()
	expect(useCanvas.getState().nodes[0]).not.toHaveProperty('description')
	expect(dataOf('picture')).toMatchObject(landed)
	expect(dataOf('picture')).not.toHaveProperty('prompt')
})

test('undo brings back the pictures that a new run has replaced', async () => {
	const run = async (name: string) => {
		await startRun('picture')
		await finish(`job${jobs.size}`, name)
	}
	await run('favourite')
	await run('worse')
	expect(dataOf('picture')).toMatchObject({ imageUrl: urls('worse')[0], status: 'completed' })
	undo()
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('picture')).toMatchObject({ imageUrl: urls('favourite')[0], status: 'completed' })
	expect(dataOf('picture')).not.toHaveProperty('jobId')
})

test('new films come before the older ones', async () => {
	await startRun('film')
	await finish('job1', 'new')
	expect(dataOf('film')).toMatchObject({
		videoUrl: urls('new')[0],
		assetUrls: urls('new', 'old'),
		fileIds: ['new', 'old'],
	})
})

test('a node that can’t show a picture gets it as a new node beside it', async () => {
	await startRun('step', 'a plan')
	await finish('job1', 'plan')
	expect(dataOf('step')).toEqual({ aspectRatio: '1:1', prompt: 'a plan' })
	expect(useCanvas.getState().nodes.at(-1)).toMatchObject({ type: 'image', data: { imageUrl: urls('plan')[0] } })
})

test('a deleted node stays deleted', async () => {
	await startRun('picture')
	deleteNode('picture')
	await finish('job1', 'a')
	expect(dataOf('picture')).toBeUndefined()
})

test('failures end a run with their reason, and it can be tried again', async () => {
	await startRun('film')
	jobs.set('job1', { id: 'job1', status: 'failed', error: 'No credit' })
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('film')).toMatchObject({ status: 'failed', error: 'No credit' })

	refusal = 'No provider'
	await retryRun('film')
	expect(dataOf('film')).toMatchObject({ status: 'failed', error: 'No provider', videoUrl: urls('old')[0] })
	refusal = undefined
	await retryRun('film')
	expect(dataOf('film')).toMatchObject({ status: 'active', jobId: 'job2' })
	expect(dataOf('film')).not.toHaveProperty('error')

	await startRun('step')
	jobs.set('job3', { id: 'job3', status: 'failed', error: 'Refused' })
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(useWorkspace.getState().toast?.message).toBe('Refused')
})

test('a new try never takes up the job that failed', async () => {
	await startRun('picture')
	jobs.set('job1', { ...jobs.get('job1'), status: 'failed', error: 'No credit' })
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	enqueueMs = 5000
	const retried = retryRun('picture')
	await vi.advanceTimersByTimeAsync(3000)
	expect(dataOf('picture')).toMatchObject({ status: 'queued' })
	expect(dataOf('picture')).not.toHaveProperty('jobId')
	await vi.advanceTimersByTimeAsync(3000)
	await retried
	expect(dataOf('picture')).toMatchObject({ status: 'active', jobId: 'job2' })
})

test('a composition that ended while another canvas was open is there when its own is opened again', async () => {
	setNodes([node('grid', 'ngrid_image')])
	enqueueMs = 5000
	const composing = composeRun('grid', () => ipcClient.gen.ngridImage.invoke({ nodeId: 'grid' }))
	const left = useCanvas.getState().nodes
	setNodes([])
	await vi.advanceTimersByTimeAsync(5000)
	await composing
	const result = { assetUrl: urls('grid')[0] }
	jobs.set('job1', { ...jobs.get('job1'), type: 'image_gen', status: 'completed', result })
	setNodes(left)
	await vi.advanceTimersByTimeAsync(JOB_POLL_DELAY_MS)
	expect(dataOf('grid')).toEqual({})
	expect(useCanvas.getState().nodes.slice(1)).toMatchObject([{ type: 'image', data: { imageUrl: urls('grid')[0] } }])
})

test('a board opened again goes on where it was left', async () => {
	jobs.set('known', { id: 'known', type: 'image_gen', status: 'active', progress: 1 })
	jobs.set('lost', { id: 'lost', type: 'image_gen', status: 'active', progress: 1, nodeId: 'b' })
	setNodes([
		node('a', 'image', { status: 'active', jobId: 'known' }),
		node('b', 'image', { status: 'queued' }),
		node('c', 'image', { status: 'active', jobId: 'forgotten' }),
		node('d', 'image', { status: 'completed', jobId: 'forgotten', imageUrl: 'x' }),
	])
	await vi.advanceTimersByTimeAsync(10)
	expect(['b', 'c', 'd'].map((id) => dataOf(id)?.status)).toEqual(['active', 'failed', 'completed'])
	await finish('lost', 'found')
	await finish('known', 'a')
	expect(['a', 'b'].map((id) => dataOf(id)?.imageUrl)).toEqual(urls('a', 'found'))
})
