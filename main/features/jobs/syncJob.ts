import { errorText, Failure, type JobRecord, newUuid, reason } from '#shared'
import type { JobEngine } from './createJobEngine'
import { duringAttemptOf } from './jobAttempt'
import { jobEngine } from './jobEngine'
import type { JobInput } from './jobInput'
import { type JobStore, jobStore } from './jobStore'
import { untilWritten } from './untilWritten'

interface SyncJobOptions {
	/** The id that the job gets, if the caller has to know it beforehand. It must be new. */
	jobId?: string
	nodeId?: string
	now?: () => number
	/** The shortest time between two reports that are stored. Those in between are dropped, except with `atOnce`. */
	minResultWriteMs?: number
	store?: Pick<JobStore, 'create' | 'update'>
	onSettled?: JobEngine['onSettled']
}

/** Stores how far the work is, and what it has made. Only resolves to false if the job was cancelled or retried. */
export type SyncJobReport = (patch: Partial<JobRecord>, options?: { atOnce?: boolean }) => Promise<boolean>

/**
 * Runs work that its caller waits for, and lists it among the jobs. When the job is cancelled, the signal of `work`
 * fires, and the result of the work is dropped.
 */
export async function runSyncJob<Result extends { [Field in keyof Result]: unknown }>(
	type: string,
	input: JobInput,
	options: SyncJobOptions,
	work: (report: SyncJobReport, signal: AbortSignal) => Promise<Result>,
): Promise<{ jobId: string; result: Result }> {
	const { jobId = newUuid(), nodeId, now = Date.now, minResultWriteMs = 0, store = jobStore } = options
	const { onSettled = jobEngine.onSettled } = options
	const startedAt = now()
	const job = await store.create({
		id: jobId,
		type,
		status: 'active',
		progress: 10,
		input,
		nodeId: nodeId || undefined,
		attempts: 0,
		createdAt: startedAt,
		startedAt,
	})
	// Writes nothing once the job was cancelled or retried, so that this run can't overwrite the new state.
	const write = (patch: Partial<JobRecord>) => untilWritten(() => store.update(jobId, patch, duringAttemptOf(job)))
	let lastReportAt = startedAt
	const report: SyncJobReport = async (patch, { atOnce = false } = {}) => {
		if (!atOnce && now() - lastReportAt < minResultWriteMs) return true
		lastReportAt = now()
		return (await write(patch)) !== undefined
	}
	const cancelling = new AbortController()
	const stopListening = onSettled(({ id, error }) => id === jobId && cancelling.abort(new Error(error)))
	try {
		await jobEngine.endIfUnwanted(job)
		cancelling.signal.throwIfAborted()
		const result = await work(report, cancelling.signal)
		// The result is stored unchanged, even if it is an array.
		const stored = result as unknown as JobRecord['result']
		if (!(await write({ status: 'completed', progress: 100, result: stored, finishedAt: now() })))
			throw new Failure(reason('cancelled'))
		return { jobId, result }
	} catch (error) {
		await write({ status: 'failed', error: errorText(error), finishedAt: now() })
		throw error
	} finally {
		stopListening()
	}
}
