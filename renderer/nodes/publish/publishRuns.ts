import { create } from 'zustand'
import {
	type CanvasNode,
	definedOnly,
	errorText,
	hasEnded,
	type JobRecord,
	mapValues,
	newUuid,
	type PublishOutcomes,
	type PublishProgress,
	type PublishRequest,
	publishOutcomesOf,
	publishPersonOf,
	reasonText,
} from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import { playSound } from '../../canvas/workspace/feedback'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { usePublishLists } from '../../core/publishing/publishLists'
import { followNodeJobs } from '../generation/followNodeJobs'
import { withData } from '../nodeFields'
import { markWorking } from '../overlay/sendPrompt'
import { isPublishing, isSamePost, type PublishRun, publishSettings } from './publishData'
import { followPosts, readPost, refuseUnfinishedPost } from './readPost'

/** How far the runs of the open canvas's nodes are. */
const useProgress = create<Record<string, PublishProgress | undefined>>()(() => ({}))

export const usePublishProgress = (nodeId: string): PublishProgress | undefined =>
	useProgress((progress) => progress[nodeId])

/** The runs that this page has started, by job id. Each function ends the wait in `startPublishRun`. */
const asked = new Map<string, () => void>()

/**
 * Stores the run in the node before anything is posted, so that the node still knows of the run if the app ends during
 * it. Resolves when the run has ended, even if it has failed. `land` stores the outcome in the node.
 */
export async function startPublishRun(
	nodeId: string,
	request: Omit<PublishRequest, 'jobId'>,
	run: Pick<PublishRun, 'media' | 'cover' | 'results' | 'earlier' | 'targets'>,
): Promise<void> {
	// The node was deleted, or its canvas was closed, so no node would remember the post.
	if (!nodeById(nodeId)) return
	const jobId = newUuid()
	const ended = new Promise<void>((resolve) => asked.set(jobId, resolve))
	amendNode(nodeId, (node) => withRun(node, { ...run, jobId, startedAt: Date.now() }))
	await saveCanvasNow()
	void post(nodeId, { ...request, jobId, nodeId })
	await ended
}

async function post(nodeId: string, request: PublishRequest): Promise<void> {
	const { jobId } = request
	const answer = await ipcClient.publish.run.invoke(request).catch((error) => ({ result: {}, error: errorText(error) }))
	// The job's record knows more than the answer, such as which accounts got the post before the run was interrupted.
	const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
	if (job) receiveNews(nodeId, jobId, job)
	else if (job === null) land(nodeId, jobId, answer.result, 'error' in answer ? answer.error : undefined)
	asked.get(jobId)?.()
	asked.delete(jobId)
}

/** Ends a run, so that no further account gets the post. */
export const cancelPublishRun = (jobId: string): Promise<unknown> => ipcClient.jobs.cancel.invoke(jobId)

const runningJobOf = (node: CanvasNode): string | undefined => {
	const { lastRun } = node.type === 'publish' ? publishSettings(node) : {}
	return isPublishing(lastRun) ? lastRun?.jobId : undefined
}

/** Brings the outcomes of runs into the nodes of the open canvas, on screen or not. The returned function ends that. */
export function followPublishRuns(): () => void {
	const stops = [
		followNodeJobs({
			jobOf: runningJobOf,
			onNews: receiveNews,
			onEnd(nodeId) {
				markWorking(nodeId, false)
				useProgress.setState({ [nodeId]: undefined })
			},
		}),
		followPosts(withdrawChanged),
	]
	return () => {
		for (const stop of stops) stop()
	}
}

/** The ids of jobs that were withdrawn because their posts have changed. */
const withdrawn = new Set<string>()

/**
 * Withdraws the posts of runs whose film, cover or pictures are being made anew or have been replaced. A run may wait for
 * hours until its user has signed in, and the old version may be a mistake. Accounts that have the post already keep it.
 */
function withdrawChanged(): void {
	for (const node of useCanvas.getState().nodes) {
		const jobId = runningJobOf(node)
		if (!jobId || withdrawn.has(jobId) || showsPost(node)) continue
		withdrawn.add(jobId)
		ipcClient.publish.withdraw.invoke({ jobId }).catch((error) => {
			withdrawn.delete(jobId)
			console.error('[publishing] a run goes on with an old post:', error)
		})
	}
}

/** Whether the node still shows what its run posts. */
function showsPost(node: CanvasNode): boolean {
	try {
		refuseUnfinishedPost(node.id)
		return isSamePost(publishSettings(node).lastRun ?? {}, readPost(node.id).media)
	} catch {
		return false
	}
}

function receiveNews(nodeId: string, jobId: string, job: JobRecord | null): void {
	if (!job) {
		if (!asked.has(jobId)) land(nodeId, jobId, {}, reasonText('publishRunLost'))
		return
	}
	const { status, result, error } = job
	if (hasEnded(job)) {
		const failure = error === reasonText('appClosed') ? reasonText('publishInterrupted') : error
		land(nodeId, jobId, publishOutcomesOf(result), status === 'failed' ? failure : undefined)
		asked.get(jobId)?.()
		return
	}
	if (!useProgress.getState()[nodeId]) markWorking(nodeId, true)
	useProgress.setState({ [nodeId]: { accounts: {}, ...result } })
}

/** Puts the outcome of a run into its node. Several callers may report the same end, and only the first one counts. */
function land(nodeId: string, jobId: string, outcomes: PublishOutcomes, error: string | undefined): void {
	const run = lastRunOf(nodeId)
	if (run?.jobId !== jobId || !isPublishing(run)) return
	const { targets = {}, ...known } = run
	const { accounts } = usePublishLists.getState()
	/** The person that an account is signed in as. `targets` lacks it if the account first signed in during the run. */
	const personNow = (id: string) => publishPersonOf(accounts.find((account) => account.id === id)?.profile)
	const withPersons = mapValues(outcomes, (outcome, id) =>
		definedOnly({ ...outcome, person: targets[id] || personNow(id) }),
	)
	const results = { ...known.results, ...withPersons }
	const ended = definedOnly({ ...known, results, error, finishedAt: Date.now() })
	amendNode(nodeId, (node) => withRun(node, ended))
	if (!error && Object.values(outcomes).every(({ ok }) => ok)) playSound('generate')
}

const lastRunOf = (nodeId: string): PublishRun | undefined => {
	const node = nodeById(nodeId)
	return node && publishSettings(node).lastRun
}

const withRun = (node: CanvasNode, lastRun: PublishRun): CanvasNode => ({ ...node, ...withData(node, { lastRun }) })
