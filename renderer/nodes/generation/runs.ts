import { create } from 'zustand'
import { type CanvasNode, errorText, type JobRecord, type NodeData } from '#shared'
import { ipcClient } from '../../app/ipcClient'
import { translateStored } from '../../app/locale'
import { nodeById, useCanvas } from '../../canvas/store'
import { spawnResultNode } from '../../canvas/workspace/actions/addNodes'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { showToast } from '../../canvas/workspace/feedback'
import { amendNode } from '../../canvas/workspace/steps'
import { notifyRefreshListeners } from '../assets/refreshListeners'
import type { NodeKind } from '../kinds/nodeKind'
import { generationOf, kindOfNode, kindOfResult, kindOfType, nodeKind } from '../kinds/nodeKinds'
import { nodeModelRef } from '../models'
import { withData } from '../nodeFields'
import type { Board } from '../references/upstreamAssets'
import { Refusal } from './Refusal'
import { type GenerationResult, losesResults, resultData, resultOf, withFailure, withResults } from './results'
import { takeResultShape } from './takeResultShape'
import { watchJob } from './watchJob'

/**
 * The generations of the open canvas's nodes, from the request to the result in the node. A node's `data` holds their
 * state (`status`, `jobId`, `error`), so that they go on when the board is opened again. Results land whether the node
 * is on screen or not, and in the node as it is at that moment; a node that was deleted meanwhile stays deleted.
 */

/**
 * Asks for what the node makes and marks it as running that. Throws what refused it. Undo takes back the prompt that was
 * written for it, never the run.
 */
export async function startRun(nodeId: string, written?: string): Promise<void> {
	const node = nodeById(nodeId)
	const generation = node && generationOf(kindOfNode(node))
	if (!generation) return
	const board = useCanvas.getState()
	const refusal = generation.refusal(node, board)
	if (refusal) throw new Refusal(refusal)
	const { task, submit } = generation.order(node, board, written)
	submitting.add(nodeId)
	try {
		// Without anybody to serve it a job could only fail: here the reason stands beside what was written.
		if (!nodeModelRef(node).providerId) await ipcClient.routes.resolve.invoke(task)
		const { jobId } = await submit()
		changeData(nodeId, { status: 'active', jobId, error: undefined })
		const now = nodeById(nodeId)
		if (written !== undefined && now) {
			const description = translateStored(generation.description, { query: written })
			changeNode(nodeId, { description, data: { ...now.data, prompt: written } })
		}
	} finally {
		submitting.delete(nodeId)
	}
}

/** Runs the node's last request again; a refusal is shown in the node. */
export const retryRun = (nodeId: string): Promise<void> => runInNode(nodeId, () => startRun(nodeId))

/** Makes one result of what is wired into the node, which works for as long as that takes. */
export async function composeRun(
	nodeId: string,
	submit: (node: CanvasNode, board: Board) => Promise<{ jobId: string }>,
): Promise<void> {
	const node = nodeById(nodeId)
	if (!node) return
	const board = useCanvas.getState()
	await runInNode(nodeId, async () => {
		const { jobId } = await submit(node, board)
		changeData(nodeId, { status: 'active', jobId })
	})
}

/** The node shows the whole run, from the request on, and why it failed. */
async function runInNode(nodeId: string, start: () => Promise<void>): Promise<void> {
	// First of all: a running node without a job is taken for one whose page was closed.
	submitting.add(nodeId)
	changeData(nodeId, { status: 'queued', jobId: undefined, error: undefined })
	try {
		await start()
	} catch (error) {
		amendNode(nodeId, (node) => withFailure(node, errorText(error)))
	} finally {
		submitting.delete(nodeId)
	}
}

/** Ends the node's run. The vendor may go on with what it has begun. */
export async function cancelRun(nodeId: string): Promise<void> {
	const jobId = nodeById(nodeId)?.data?.jobId
	if (typeof jobId === 'string') await ipcClient.jobs.cancel.invoke(jobId)
}

/** Puts a failure out of sight: the node shows the results that it had. */
export const dismissFailure = (nodeId: string): void => changeData(nodeId, { status: 'completed', error: undefined })

/** Lays keys over the data that the node has now; a key without a value is removed. No undo step. */
function changeData(nodeId: string, changes: NodeData): void {
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, changes) }))
}

/** Nodes whose request is on its way: they run without a job yet. */
const submitting = new Set<string>()

/** 0 to 100, by node. */
const useProgress = create<Record<string, number>>()(() => ({}))

export const isRunning = ({ data }: Pick<CanvasNode, 'data'>): boolean =>
	data?.status === 'queued' || data?.status === 'active'

/** How far the node's job is, when it has one. */
export const useRunProgress = (nodeId: string): number => useProgress((progress) => progress[nodeId] ?? 0)

/** Watches the jobs of all running nodes, as long as the canvas is open. The returned function ends that. */
export function followRuns(): () => void {
	const watches = new Map<string, { jobId: string; stop(): void }>()

	const end = (nodeId: string) => {
		watches.get(nodeId)?.stop()
		watches.delete(nodeId)
		useProgress.setState(({ [nodeId]: _, ...others }) => others, true)
	}
	const follow = () => {
		const running = new Map<string, string>()
		for (const node of useCanvas.getState().nodes) {
			if (!isRunning(node)) continue
			if (node.data?.jobId) running.set(node.id, String(node.data.jobId))
			else if (!submitting.has(node.id)) void findLostJob(node.id)
		}
		for (const [nodeId, { jobId }] of watches) if (running.get(nodeId) !== jobId) end(nodeId)
		for (const [nodeId, jobId] of running) {
			if (watches.has(nodeId)) continue
			// Its first news comes after this.
			watches.set(nodeId, { jobId, stop: watchJob(jobId, (job) => receiveNews(nodeId, jobId, job)) })
		}
	}

	follow()
	const unsubscribe = useCanvas.subscribe((now, before) => now.nodes !== before.nodes && follow())
	return () => {
		unsubscribe()
		for (const nodeId of [...watches.keys()]) end(nodeId)
	}
}

function receiveNews(nodeId: string, jobId: string, job: JobRecord | null): void {
	const node = nodeById(nodeId)
	if (node?.data?.jobId !== jobId) return
	if (!job) fail(node, undefined)
	else if (job.status === 'completed') land(node, job)
	else if (job.status === 'failed') fail(node, job.error)
	else useProgress.setState({ [nodeId]: job.progress })
}

function land(node: CanvasNode, job: JobRecord): void {
	const result = resultOf(job)
	const kind = kindOfResult(job)
	const ofThisJob = (change: (node: CanvasNode) => CanvasNode) =>
		amendNode(node.id, (now) => (now.data?.jobId === job.id ? change(now) : now))

	if (result.assetUrls.length === 0 || !kind) fail(node, undefined)
	else if (kindOfType(node.type) === kind) {
		if (losesResults(node)) {
			// Undo brings back what these replace, and the run stays ended.
			ofThisJob((now) => ({ ...now, ...withData(withoutJob(now), { status: 'completed' }) }))
			changeNode(node.id, withResults(node, result))
		} else ofThisJob((now) => withResults(now, result))
		void takeResultShape(node.id)
		const beside = generationOf(kind)?.beside
		if (beside) spawnResult(node, nodeKind(beside), result)
	} else {
		// The node can't show it: a new one beside it does.
		ofThisJob(withoutJob)
		spawnResult(node, kind, result)
	}
	notifyRefreshListeners()
}

const spawnResult = ({ id }: CanvasNode, kind: NodeKind, result: GenerationResult) =>
	spawnResultNode(id, kind.types[0]!, resultData(kind, {}, result))

function fail(node: CanvasNode, error: string | undefined): void {
	const jobId = node.data?.jobId
	amendNode(node.id, (now) => (now.data?.jobId === jobId ? withFailure(now, error) : now))
	// Only these kinds have a body that shows it.
	if (error && !generationOf(kindOfType(node.type))) showToast(error, 'error')
}

const withoutJob = (node: CanvasNode): CanvasNode => {
	const { jobId, error, status, ...data } = node.data ?? {}
	return { ...node, data }
}

/** The page was closed between a request and its answer: the job may run all the same, and is the node's newest. */
async function findLostJob(nodeId: string): Promise<void> {
	submitting.add(nodeId)
	try {
		const { rows } = await ipcClient.jobs.list.invoke({ nodeId, limit: 1 })
		if (rows[0]) changeData(nodeId, { status: 'active', jobId: rows[0].id })
		else amendNode(nodeId, (node) => withFailure(node, undefined))
	} catch {
		// Asked again with the next change of the board.
	} finally {
		submitting.delete(nodeId)
	}
}
