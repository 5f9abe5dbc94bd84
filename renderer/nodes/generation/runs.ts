import { create } from 'zustand'
import {
	type CanvasNode,
	type CostQuote,
	delayOf,
	errorText,
	Failure,
	hashRequest,
	hasSameReferences,
	isBuiltinType,
	type JobRecord,
	jobPhase,
	newUuid,
	nodeDisplayName,
	reason,
	reasonText,
	takeOutPending,
} from '#shared'
import { chosenModelOf } from '#vendors'
import { getNodeBody, showsOwnResults } from '../../canvas/registry/nodeRegistry'
import { nodeById, setSelectedNodeIds, useCanvas } from '../../canvas/store'
import { addResultNode } from '../../canvas/workspace/actions/addNodes'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { keepOpenFor } from '../../canvas/workspace/documentLife'
import { announceAbout, playSound, showToast } from '../../canvas/workspace/feedback'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, translateStored } from '../../core/locale'
import { notifyRefreshListeners } from '../assets/refreshListeners'
import { hasRunLine } from '../defined/hasRunLine'
import type { Generation, NodeKind } from '../kinds/nodeKind'
import { generationOf, kindOfNode, kindOfResult, kindOfType, nodeKind } from '../kinds/nodeKinds'
import { loadRunners, useRunners } from '../models'
import { textOf, withData } from '../nodeFields'
import { withMentionsOfNow } from '../prompt/followMentions'
import { loadFileShape } from '../references/fileShapes'
import { materialOf, type WiredNodes } from '../references/upstreamAssets'
import { appear, arrive } from './arrive'
import { followNodeJobs } from './followNodeJobs'
import { isBeingSent, type NodeOrder, orderInNode, sentOrder } from './orderInNode'
import {
	type GenerationResult,
	losesResults,
	resultData,
	resultOf,
	withFailure,
	withOwnResults,
	withResults,
} from './results'
import { showResult } from './showResult'
import { refuseWhileUploading, refuseWithoutSource } from './sources'
import { takeResultShape } from './takeResultShape'

/**
 * The generations of the open canvas's nodes, from the request to the result in the node. A node's `data` holds their
 * state (`status`, `jobId`, `error`), so that they go on when the board is opened again. Results are put into the node
 * even if it is out of view, and changes that were made to the node meanwhile stay. A node that was deleted meanwhile
 * stays deleted.
 */

/**
 * Orders a generation for the node, which then shows that it is running. Throws if the order is refused. Undo takes
 * back the prompt `written`, but never the order.
 */
export const startRun = (nodeId: string, written?: string): Promise<void> =>
	orderOnceReady(nodeId, newOrder(nodeId, written))

/**
 * Places an order for the node once it is prepared. No other canvas can be opened during the preparation, because the
 * paid result needs its node.
 */
export async function orderOnceReady(nodeId: string, getsReady: Promise<NodeOrder | undefined>): Promise<void> {
	const order = await keepOpenFor(getsReady)
	if (!order) return
	// The node was deleted during the preparation, so a paid result would have no place to go.
	const node = nodeById(nodeId)
	if (!node) throw new Failure(reason('cancelled'))
	// Another button has started a job for this node meanwhile, and the user would pay for both.
	if (isRunning(node)) throw new Failure(reason('jobRunning', { id: jobIdOf(node) }))
	await orderInNode(nodeId, order)
}

async function newOrder(nodeId: string, written?: string): Promise<NodeOrder | undefined> {
	const node = nodeById(nodeId)
	const generation = node && generationOf(kindOfNode(node))
	if (!generation) return undefined
	const board = useCanvas.getState()
	refuseWhileUploading(nodeId, board)
	refuseWithoutSource(nodeId, { hasWaited: false })
	// The request depends on the available models, and may take its aspect ratio from a reference.
	await Promise.all([loadRunners(), loadFileShape(materialOf(node, board).shapedBy)])
	const { task, request, priced, submit } = generation.order(node, board, written)
	const refusal = await generation.refusal(node, board)
	if (refusal) throw refusal

	const requestMark = hashRequest(request)
	const sources = takeOutPending(request).slots
	const last = sources.length === 0 ? await findJob(node.data?.failedJobId) : undefined
	const inShapeOf = (job: JobRecord) => generation.order(withShapeOf(job, node), board, written).request
	const isSame = last && [request, inShapeOf(last)].some((asked) => hashRequest(asked) === node.data?.requestMark)
	const failed = isSame && hasSameReferences(last.input, request) ? last : undefined
	// A paid result is fetched from the vendor that made it, even if that provider has been switched off since.
	const isPaid = failed && jobPhase(failed) === 'reclaimable'
	// Throws if no provider can do the task, so that the reason appears at once instead of in a failed job.
	if (!isPaid && !chosenModelOf(node, useRunners.getState()).providerId) await ipcClient.routes.resolve.invoke(task)
	const jobId = failed?.id ?? newUuid()
	const description = translateStored(generation.description, { query: written ?? '' })
	return {
		jobId,
		status: sources.length > 0 ? 'waiting-upstream' : 'queued',
		requestMark,
		async quote() {
			if (isPaid) return await quoteJob(failed)
			return priced ? await ipcClient.jobs.estimateCost.invoke(priced) : null
		},
		written: written === undefined ? undefined : { description, prompt: withMentionsOfNow(nodeId, written, board) },
		async submit() {
			// The queue must know the jobs that this one waits for, so their orders are sent first.
			await Promise.all(sources.map(({ waitJobId }) => sentOrder(waitJobId)))
			await (failed ? tryAgain(failed) : submit(jobId))
		},
	}
}

/**
 * The node with the aspect ratio of a failed job, if the vendor may still have that job's result. A ratio that the user
 * didn't choose may be computed from the references, and may be another one by now. With the old ratio, `newOrder`
 * recognises the same request and fetches the paid result.
 */
function withShapeOf(job: JobRecord, node: CanvasNode): CanvasNode {
	const ratio = textOf(job.input.ratio)
	if (!ratio || jobPhase(job) !== 'reclaimable' || textOf(node.data?.chosenRatio)) return node
	return { ...node, ...withData(node, { aspectRatio: ratio, chosenRatio: ratio }) }
}

const findJob = async (jobId: unknown): Promise<JobRecord | null> =>
	typeof jobId === 'string' ? ipcClient.jobs.get.invoke(jobId) : null

/**
 * Retries a failed job, which fetches the paid result if the vendor still has it. Does nothing if the job was already
 * retried elsewhere.
 */
const tryAgain = async ({ id, status }: JobRecord): Promise<unknown> =>
	status === 'failed' && ipcClient.jobs.retry.invoke(id)

const quoteJob = async ({ id }: JobRecord): Promise<CostQuote | null> =>
	(await ipcClient.jobs.estimateRetry.invoke(id)) ?? null

/** Retries the node's failed job, or orders a new one. If that is refused, the node shows why. */
export async function retryRun(nodeId: string): Promise<void> {
	leaveOthers(nodeId)
	if (retrying.has(nodeId)) return
	retrying.add(nodeId)
	await showRefusal(nodeId, () => orderOnceReady(nodeId, lastOrder(nodeId)))
	retrying.delete(nodeId)
}

/** What the order of `retryRun` would cost. `null` if it would be refused, too. */
export async function quoteRetry(nodeId: string): Promise<CostQuote | null> {
	const order = await lastOrder(nodeId).catch(() => undefined)
	return (await order?.quote?.()) ?? null
}

/**
 * The order for `retryRun`. A failed job of another type than the node's own generations, such as a lip sync, is
 * retried itself, because a new order would make something else.
 */
async function lastOrder(nodeId: string): Promise<NodeOrder | undefined> {
	const node = nodeById(nodeId)
	const generation = node && generationOf(kindOfNode(node))
	const failed = await findJob(node?.data?.failedJobId)
	refuseWithoutSource(nodeId, { hasWaited: failed !== null && takeOutPending(failed.input).slots.length > 0 })
	if (!generation || !failed) return await newOrder(nodeId)
	const isOwn = failed.type === generation.jobType
	if (isOwn && !(await isPaidElsewhere(failed, node, generation))) return await newOrder(nodeId)
	const requestMark = textOf(node.data?.requestMark)
	return {
		jobId: failed.id,
		status: 'queued',
		requestMark,
		quote: () => quoteJob(failed),
		submit: () => tryAgain(failed),
	}
}

/**
 * Whether the provider of the failed job may still have a paid result for the same request, but wouldn't get a new
 * order. `newOrder` can't tell, because it fits the request to the provider that would get it. `false` if the node
 * names its provider.
 */
async function isPaidElsewhere(failed: JobRecord, node: CanvasNode, { order }: Generation): Promise<boolean> {
	if (jobPhase(failed) !== 'reclaimable') return false
	await loadRunners()
	if (chosenModelOf(node, useRunners.getState()).providerId) return false
	const { task, request } = order(node, useCanvas.getState())
	const { typedPrompt, prompt } = failed.input
	if (!hasSameReferences(failed.input, request) || Object(request).prompt !== (typedPrompt ?? prompt)) return false
	const server = await ipcClient.routes.resolve.invoke(task).catch(() => undefined)
	return server?.providerId !== failed.providerId
}

const retrying = new Set<string>()

/** Runs a job whose `submit` lasts until the job has ended, such as joining the films that are wired into the node. */
export async function runJobInNode(
	nodeId: string,
	submit: (node: CanvasNode, board: WiredNodes, jobId: string) => Promise<unknown>,
): Promise<void> {
	const node = nodeById(nodeId)
	if (!node) return
	leaveOthers(nodeId)
	const board = useCanvas.getState()
	const jobId = newUuid()
	await showRefusal(nodeId, async () => {
		refuseWhileUploading(nodeId, board)
		await orderInNode(nodeId, { jobId, status: 'active', submit: () => submit(node, board, jobId) })
	})
}

/**
 * Deselects the nodes at which the user worked before pressing a button in this one. The press itself doesn't change
 * the selection.
 */
function leaveOthers(nodeId: string): void {
	if (!useCanvas.getState().selectedNodeIds.includes(nodeId)) setSelectedNodeIds([])
}

async function showRefusal(nodeId: string, order: () => Promise<void>): Promise<void> {
	try {
		await order()
	} catch (error) {
		const node = nodeById(nodeId)
		if (!node || isRunning(node)) return
		amendNode(nodeId, (node) => withFailure(node, errorText(error)))
		announceForNode(node, translateReason(errorText(error)))
	}
}

/** Ends the node's run. The vendor may go on with what it has begun. */
export async function cancelRun(nodeId: string): Promise<void> {
	const jobId = nodeById(nodeId)?.data?.jobId
	if (typeof jobId !== 'string') return
	// An order that waits for other jobs can only be cancelled once the main process has received it.
	await sentOrder(jobId).catch(() => {})
	await ipcClient.jobs.cancel.invoke(jobId)
}

/** Hides a failure, so that the node shows its earlier results again. */
export const dismissFailure = (nodeId: string): void =>
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, { status: 'completed', error: undefined }) }))

type Landing = (nodeId: string, job: JobRecord) => void
const landings = new Map<string, Landing>()

/** Calls `landing` with each completed job of a node of this type, in place of putting the result into the node. */
export const registerLanding = (type: string, landing: Landing): void => void landings.set(type, landing)

/**
 * The id of the node's job. A running node without a job gets an empty id, so it fails because no such job is found.
 */
const jobIdOf = ({ data }: CanvasNode): string => textOf(data?.jobId) ?? ''

interface RunNews {
	/** 0 to 100 */
	progress: number
	/** Why the job is held up, if it is. */
	delay?: string
}
/** The latest news of each running job, by the id of its node. */
const useNews = create<Record<string, RunNews | undefined>>()(() => ({}))

/** Whether the node's generation waits for files that other jobs are still making. */
export const isWaiting = ({ data }: Pick<CanvasNode, 'data'>): boolean => data?.status === 'waiting-upstream'

export const isRunning = (node: Pick<CanvasNode, 'data'>): boolean =>
	node.data?.status === 'queued' || node.data?.status === 'active' || isWaiting(node)

/** How far the node's job is, when it has one. */
export const useRunProgress = (nodeId: string): number => useNews((news) => news[nodeId]?.progress ?? 0)

/** Why the node's job is held up. The queue goes on with the job once that is over. */
export const useRunDelay = (nodeId: string): string | undefined => useNews((news) => news[nodeId]?.delay)

/** Watches the jobs of all running nodes, as long as the canvas is open. The returned function ends that. */
export const followRuns = (): (() => void) =>
	followNodeJobs({
		jobOf: (node) => (isRunning(node) ? jobIdOf(node) : undefined),
		onNews: receiveNews,
		onEnd: (nodeId) => useNews.setState(({ [nodeId]: _, ...others }) => others, true),
	})

function receiveNews(nodeId: string, jobId: string, job: JobRecord | null): void {
	const node = nodeById(nodeId)
	if (!node || jobIdOf(node) !== jobId) return
	if (!job) isBeingSent(jobId) || fail(node, reasonText('jobGone', { id: jobId }))
	else if (job.status === 'completed') land(node, job)
	else if (job.status === 'failed') fail(node, job.error)
	else {
		if (!useNews.getState()[nodeId]) announceForNode(node, translateStored('canvas.generating'))
		useNews.setState({ [nodeId]: { progress: job.progress, delay: delayOf(job) } })
		if (isWaiting(node) && jobPhase(job) !== 'queued')
			amendNode(nodeId, (now) => (isWaiting(now) ? { ...now, ...withData(now, { status: 'active' }) } : now))
	}
}

function land(node: CanvasNode, job: JobRecord): void {
	const result = resultOf(job)
	const kind = kindOfResult(job)
	const beside = kind && generationOf(kind)?.beside
	const ofThisJob = (change: (node: CanvasNode) => CanvasNode) =>
		amendNode(node.id, (now) => (now.data?.jobId === job.id ? change(now) : now))

	const landing = landings.get(node.type)
	if (landing) {
		ofThisJob((now) => ({ ...now, ...withData(withoutJob(now), { status: 'idle' }) }))
		landing(node.id, job)
	} else if (showsOwnResults(node.type)) ofThisJob((now) => withOwnResults(now, result))
	else if (result.assetUrls.length === 0 || !kind) {
		fail(node, undefined)
		return
	} else if (losesResults(node) && node.data?.filledDuring === job.id) {
		// The user has put a file into the node since the order. That file stays there.
		ofThisJob(withEndedRun)
		void spawnResult(node, kind, result, beside && translateStored(beside.name))
	} else if (kindOfType(node.type) === kind) {
		void arrive(node.id, () => {
			if (losesResults(node)) {
				// `changeNode` adds an undo step, so undo brings back the replaced results. The run stays ended in all steps.
				ofThisJob(withEndedRun)
				changeNode(node.id, withResults(node, result))
			} else ofThisJob((now) => withResults(now, result))
			return takeResultShape(node.id)
		})
		if (beside) void spawnResult(node, nodeKind(beside.kind), result, translateStored(beside.name))
	} else {
		// This node can't show the result, so a new node beside it does.
		ofThisJob(withoutJob)
		void spawnResult(node, kind, result)
	}
	const [made, count] = [kind?.id, result.assetUrls.length]
	const isCounted = made === 'image' || made === 'video'
	announceForNode(
		node,
		isCounted ? translateStored(`canvas.made.${made}`, { count }) : translateStored('canvas.generated'),
	)
	if (job.error) announceForNode(node, translateReason(job.error))
	playSound('generate')
	notifyRefreshListeners()
}

/** Puts a result into a new node beside the one that made it. */
export async function spawnResult(
	{ id, description }: CanvasNode,
	kind: NodeKind,
	result: GenerationResult,
	name?: string,
): Promise<void> {
	const spawnedId = addResultNode(id, kind.types[0]!, () => ({
		data: resultData(kind, {}, result),
		// Replaces the description that new nodes of this type have. That may be one of speech, while the result is a song.
		...(name && { name, description }),
	}))
	if (spawnedId) await appear(spawnedId, () => revealResult(id, spawnedId))
}

/** Gives the node `shownId` the aspect ratio of its new result, and selects it unless the user is busy elsewhere. */
export async function revealResult(nodeId: string, shownId: string): Promise<void> {
	// The node is resized before it is selected, because the view would follow a selected node that grows.
	await takeResultShape(shownId)
	showResult(shownId, nodeId)
}

function fail(node: CanvasNode, error: string | undefined): void {
	const jobId = node.data?.jobId
	amendNode(node.id, (now) => (now.data?.jobId === jobId ? withFailure(now, error) : now))
	// Some nodes show the error themselves. For the others a toast does.
	const isOwn = generationOf(kindOfType(node.type)) || (isBuiltinType(node.type) && getNodeBody(node.type))
	const isShown = isOwn || hasRunLine(node.type)
	if (error && !isShown) showToast(error, 'error')
	else announceForNode(node, error ? translateReason(error) : translateStored('video.generateFailed'))
}

/** Tells users of a screen reader what has happened to the node, even if the node is out of view. */
export const announceForNode = (node: CanvasNode, news: string): void => announceAbout(nodeDisplayName(node), news)

const withoutJob = (node: CanvasNode): CanvasNode => {
	const { jobId, filledDuring, requestMark, error, status, ...data } = node.data ?? {}
	return { ...node, data }
}

const withEndedRun = (node: CanvasNode): CanvasNode => ({
	...node,
	...withData(withoutJob(node), { status: 'completed' }),
})
