import { create } from 'zustand'
import {
	type CanvasNode,
	definedOnly,
	errorText,
	hasEnded,
	type JobRecord,
	newUuid,
	type PublishOutcomes,
	type PublishProgress,
	type PublishRequest,
	publishOutcomesOf,
	reasonText,
} from '#shared'
import { nodeById } from '../../canvas/store'
import { saveCanvasNow } from '../../canvas/workspace/documentLife'
import { playSound } from '../../canvas/workspace/feedback'
import { amendNode } from '../../canvas/workspace/steps'
import { ipcClient } from '../../core/ipcClient'
import { followNodeJobs } from '../generation/followNodeJobs'
import { withData } from '../nodeFields'
import { markWorking } from '../overlay/sendPrompt'
import { isPublishing, type PublishRun, publishSettings } from './publishData'

/** How far the runs of the open canvas's nodes are. */
const useProgress = create<Record<string, PublishProgress | undefined>>()(() => ({}))

export const usePublishProgress = (nodeId: string): PublishProgress | undefined =>
	useProgress((progress) => progress[nodeId])

/** Jobs that this page has asked for, each with who waits for its end. */
const asked = new Map<string, () => void>()

/**
 * The node is saved with its run before anybody is asked to post: whenever the app ends, nobody posts twice for not
 * knowing of it. Resolves when the run has ended, however it went: that stands in the node.
 */
export async function startPublishRun(
	nodeId: string,
	request: Omit<PublishRequest, 'jobId'>,
	run: Pick<PublishRun, 'media' | 'results' | 'earlier'>,
): Promise<void> {
	// Deleted, or left with its canvas: nobody would remember the post.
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
	// Its record tells more: who had the post before the run broke off.
	const job = await ipcClient.jobs.get.invoke(jobId).catch(() => undefined)
	if (job) receiveNews(nodeId, jobId, job)
	else if (job === null) land(nodeId, jobId, answer.result, 'error' in answer ? answer.error : undefined)
	asked.get(jobId)?.()
	asked.delete(jobId)
}

/** No further account gets the post. */
export const cancelPublishRun = (jobId: string): Promise<unknown> => ipcClient.jobs.cancel.invoke(jobId)

/** Brings the outcome of every run into its node, whether that is drawn or not. The returned function ends that. */
export const followPublishRuns = (): (() => void) =>
	followNodeJobs({
		jobOf(node) {
			const { lastRun } = node.type === 'publish' ? publishSettings(node) : {}
			return isPublishing(lastRun) ? lastRun?.jobId : undefined
		},
		onNews: receiveNews,
		onEnd(nodeId) {
			markWorking(nodeId, false)
			useProgress.setState({ [nodeId]: undefined })
		},
	})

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

/** Once: whoever brings the news again finds it there. */
function land(nodeId: string, jobId: string, outcomes: PublishOutcomes, error: string | undefined): void {
	const run = lastRunOf(nodeId)
	if (run?.jobId !== jobId || !isPublishing(run)) return
	const ended = definedOnly({ ...run, results: { ...run.results, ...outcomes }, error, finishedAt: Date.now() })
	amendNode(nodeId, (node) => withRun(node, ended))
	if (!error && Object.values(outcomes).every(({ ok }) => ok)) playSound('generate')
}

const lastRunOf = (nodeId: string): PublishRun | undefined => {
	const node = nodeById(nodeId)
	return node && publishSettings(node).lastRun
}

const withRun = (node: CanvasNode, lastRun: PublishRun): CanvasNode => ({ ...node, ...withData(node, { lastRun }) })
