import { errorText, Failure, type JobRecord, newUuid, reason } from '#shared'
import type { JobEngine } from './createJobEngine'
import { duringAttemptOf } from './jobAttempt'
import { jobEngine } from './jobEngine'
import type { JobInput } from './jobInput'
import { type JobStore, jobStore } from './jobStore'
import { untilWritten } from './untilWritten'

interface SyncJobOptions {
	/** For who must know it before the work starts; a known one is refused. */
	jobId?: string
	nodeId?: string
	now?: () => number
	/** The shortest time between two written reports; every one is written without it, or when it can't wait. */
	minResultWriteMs?: number
	store?: Pick<JobStore, 'create' | 'update'>
	onSettled?: JobEngine['onSettled']
}

/** Tells how far the work is, and what it has so far. Resolves to false once the job has ended for others. */
export type SyncJobReport = (patch: Partial<JobRecord>, options?: { atOnce?: boolean }) => Promise<boolean>

/**
 * Runs work that its caller waits for, listed among the jobs as any other. The work's signal fires when the job is
 * cancelled; what it still gives then reaches nobody.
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
	// Whoever cancelled the job meanwhile, or started it anew, sees that and not this run's outcome.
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
		// As it is: some work gives a list.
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
